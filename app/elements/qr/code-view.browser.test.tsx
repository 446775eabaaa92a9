/*
 * Decodes a screenshot of the rendered code, so that styles and logo are tested along with the
 * modules.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { show } from '../../../kit/testing/show.tsx'
import { decodeBase64 } from '../../common/encodings/base64.ts'
import { BrandLogo } from '../icons/brand-logo.tsx'
import { QrCodeView } from './code-view.tsx'
import { readQrCodes } from './read-codes.ts'

const link = 'https://www.torvane.test/#/register?code=Ab12Cd34&from=邀请'

test.each([
  ['alone', 176, undefined],
  ['with the logo', 216, <BrandLogo key="logo" size={26} />],
])('a code %s can be read from the screen', async (_, size, logo) => {
  show(<QrCodeView data={link} size={size} logo={logo} />)
  // The code itself is an SVG, so without a logo there may be no image to wait for.
  await document.querySelector('img')?.decode()
  const picture = await page.getByRole('img', { name: link }).screenshot({ save: false })
  expect(await readQrCodes(new Blob([decodeBase64(picture)]))).toEqual([link])
})

test('a text that no code holds is shown as it is', async () => {
  // The logo switches to high correction, where 1273 one-byte letters are the limit.
  show(<QrCodeView data={'a'.repeat(1274)} size={216} logo={<BrandLogo size={26} />} />)
  await expect.element(page.getByText('a'.repeat(1274))).toBeVisible()
})
