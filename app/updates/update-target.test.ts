import { expect, test } from 'vitest'
import { platformUpdateTarget } from './update-target.ts'

test('knows what a package must be made for', () => {
  expect(platformUpdateTarget('android_arm')).toEqual({
    platform: 'android',
    arch: 'armv7',
    packageType: 'apk',
  })
  expect(() => platformUpdateTarget('windows_arm')).toThrow('Unsupported update ABI: windows_arm')
})
