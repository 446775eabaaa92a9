/*
 * Checks that the footer stays silent while its amount is null, and that label and amount are
 * announced together once the amount arrives.
 */
import { expect, test } from 'vitest'
import { LiveRegion } from '../../../kit/status/live-region.tsx'
import { followSpeech } from '../../../kit/status/testing/speech.ts'
import { show } from '../../../kit/testing/show.tsx'
import { StorePaymentFooter } from './body.tsx'

test('an amount is heard once it is known', async () => {
  const heard = followSpeech()
  const showFooter = (label: string, amount: string | null) =>
    show(
      <>
        <LiveRegion />
        <StorePaymentFooter label={label} amount={amount} button={null} />
      </>,
    )
  showFooter('Confirm order', null)
  expect(await heard()).toEqual([])
  showFooter('Still to pay', '¥15')
  // Label and amount are adjoining elements of one paragraph, so the heard text has no space
  // between them.
  expect(await heard()).toEqual(['Still to pay¥15'])
})
