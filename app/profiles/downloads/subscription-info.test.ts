import { expect, test } from 'vitest'
import { formHString, SubscriptionInfo } from './subscription-info.ts'

test.each([
  ['upload=1; download=2.9; Total=3; expire=', { upload: 1, download: 2, total: 3 }],
  ['UPLOAD = 5;upload=6;expire=1.7e9', { upload: 6, expire: 1_700_000_000 }],
  ['upload=NaN;download=Infinity;total=1 GB;expire=a=5;used=7', {}],
  ['nothing to read', {}],
  [null, {}],
])('reads the traffic and the end of a subscription from "%s"', (header, expected) => {
  expect(formHString(header)).toEqual({ ...SubscriptionInfo.defaults, ...expected })
})
