/*
 * Plays signing in a computer by QR code from end to end, with the app, the website and the
 * service running together. The first test takes the code from a picture file, the second from a
 * film that stands in for the camera. Both go on through the approval and check what becomes of
 * the devices.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import encodeQR from 'qr'
import { expect, test } from 'vitest'
import { temporaryFolder } from '../../../host/testing/test-device.ts'
import { seedEmail } from '../../../service/accounts.ts'
import { qrSignInProgramme } from '../../../service/sign-in/qr.ts'
import { walk } from '../../../tools/testing/walk.ts'

test('without a camera, a computer is let in by the saved picture of its code', async () => {
  const { page, app, service, visit } = await walk({ as: 'demo' })
  const computer = await visit(`${service.origins.website}/zhs/computer/`)
  // The wait has to begin before the click, because a download that starts earlier than the wait
  // would be missed. The file chooser below is handled in the same order.
  const saving = computer.waitForEvent('download')
  await computer.getByRole('link', { name: 'save the picture' }).click()
  const picture = await (await saving).path()
  // Adds another signed-in device to the account before the code is scanned.
  service.accounts.signIn(service.accounts.get(seedEmail('demo')), { model: 'Another' })

  await app.goTo('Me')
  await app.press('Scan')
  await app.sees(/^Camera (unavailable|permission required)/)
  const picking = page.waitForEvent('filechooser')
  await app.press('Choose from album')
  await (await picking).setFiles(picture)
  await app.sees('Played computer')
  await computer.getByText('Scanned.').waitFor()
  await page.getByRole('checkbox', { name: /Office laptop/ }).check()
  await app.press('Approve sign-in')
  await computer.getByText(`signed in as ${seedEmail('demo')}`).waitFor()
  await app.sees('The computer is signed in; this phone keeps working.')
  await app.press('Close')
  await app.press('Devices')
  await app.button('Remove: Played computer').waitFor()
  // Checked after the new computer is listed, since an empty list that is still loading would pass
  // as well.
  await app.seesNo('Office laptop')
})

test('the camera reads a code, and a phone gives its own place to the computer', async () => {
  // `walk` gets just the path. The film can't be written yet, as its code comes from the service
  // that `walk` starts; it has to be there before the scanner opens.
  const camera = join(temporaryFolder(), 'code.y4m')
  const { page, app, service } = await walk({ as: 'free', camera })
  const computer = service.use(qrSignInProgramme)
  const code = computer.create({ model: 'Acme Book' })
  const { qr_id, scan_secret } = code
  writeFileSync(camera, filmOf(JSON.stringify({ version: 1, qr_id, scan_secret })))
  await app.goTo('Me')
  await app.press('Scan')
  await page.getByRole('checkbox', { name: /This device/ }).check()
  // Choosing this very device isn't enough: approval stays locked until the person also confirms
  // the consequence.
  expect(await app.button('Approve sign-in').isDisabled()).toBe(true)
  await page.getByRole('checkbox', { name: /I understand/ }).check()
  await app.press('Approve sign-in')
  await app.sees('Approved. Waiting for the computer.')
  // The computer collects its session here; until then the phone can only wait.
  computer.exchange(code)
  await app.sees('The computer is signed in; this phone has signed out.')
  await app.press('Close')
  await app.button('Sign in').waitFor()
})

/** One grey frame of 640 by 480, with the code in its middle. */
function filmOf(text: string): Buffer {
  const rows = encodeQR(text, 'raw', { scale: 5 })
  // The 4:2:0 format has one byte of brightness for each pixel, 307,200 in all, and half as many
  // for colour. The value 128 is medium brightness and, in the colour part, no colour.
  const frame = Buffer.alloc(640 * 480 * 1.5, 128)
  // Rewrites brightness only. Row 0 of the code starts at byte 100 * 640 + 180 = 64,180, and each
  // further row 640 bytes later.
  for (const [y, row] of rows.entries()) {
    frame.set(
      row.map((isDark) => (isDark ? 30 : 220)),
      (y + 100) * 640 + 180,
    )
  }
  // The header must state the same width, height and colour format as the buffer, because the
  // frame follows as bare bytes.
  return Buffer.concat([Buffer.from('YUV4MPEG2 W640 H480 F10:1 Ip A1:1 C420\nFRAME\n'), frame])
}
