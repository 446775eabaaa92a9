/*
 * Runs the loader and the command line parser against a test device, whose files and key store
 * outlive each simulated start. Every call of `start` creates a new loader, so only the
 * configuration files, the accepted copy and the stored floors carry over. The tests are therefore
 * sequences, in which earlier starts raise the floor that later ones meet.
 */
import { expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { Publisher } from '../../../service/testing/publisher.ts'
import { watchWarnings } from '../../common/log/testing/watch-warnings.ts'
import { AppPath } from '../../common/machine/app-path.ts'
import { platformDocument, publisher } from '../testing/test-platform.ts'
import { platformConfigArgument } from './argument.ts'
import { PlatformConfigLoader } from './loader.ts'

/** A machine with an app whose built-in configuration has version 5. */
async function machine() {
  const device = testDevice()
  const appPath = new AppPath(await device.system.directories())
  const start = async (path?: string, builtIn: object = platformDocument()) => {
    const config = await new PlatformConfigLoader(device, appPath, JSON.stringify(builtIn)).load(
      path,
    )
    return `${config.platformId} ${config.configVersion}`
  }
  /** Writes a signed configuration to the path where the app looks for one. */
  const place = async (document: object, signer = publisher) => {
    const text = JSON.stringify(document, null, 2)
    await device.files.write(appPath.platformConfigPath, text)
    await device.files.write(`${appPath.platformConfigPath}.sig`, JSON.stringify(signer.sign(text)))
  }
  return { start, place, device, appPath, warnings: watchWarnings() }
}

test('uses a newer signed configuration, even after its file is gone', async () => {
  const { start, place, device, appPath } = await machine()
  expect(await start()).toBe('torvane-test 5')
  // The built-in configuration raises the floor, but isn't copied to the accepted path.
  expect(await device.files.stat(appPath.acceptedPlatformConfigPath)).toBeUndefined()
  await place(platformDocument({ config_version: 7 }))
  expect(await start()).toBe('torvane-test 7')
  await device.files.remove(appPath.platformConfigPath)
  // The floor is now 7, so the built-in version 5 is refused and the accepted copy answers.
  expect(await start()).toBe('torvane-test 7')
  // Version 8 raises the floor before the stored copy is read, which makes the copy of version 7
  // too old.
  expect(await start(undefined, platformDocument({ config_version: 8 }))).toBe('torvane-test 8')
  // Floors are kept per platform id, so version 1 passes although the other service is at 8.
  await place(platformDocument({ platform_id: 'elsewhere', config_version: 1 }))
  expect(await start(), 'for another service').toBe('elsewhere 1')
})

test.each([
  ['older', platformDocument({ config_version: 4 }), undefined, 'rollback rejected'],
  [
    'another one of the same version',
    platformDocument({ more: 1 }),
    undefined,
    'rollback rejected',
  ],
  ['signed by a stranger', platformDocument({ config_version: 9 }), new Publisher(), 'signature'],
])(
  'stays with the built-in configuration when the other is %s',
  async (_, document, signer, reason) => {
    const { start, place, device, appPath, warnings } = await machine()
    await place(document, signer)
    expect(await start()).toBe('torvane-test 5')
    // There is exactly one warning, since a missing accepted copy isn't a failure. For the
    // stranger, either message of the signature check contains the expected word.
    expect(warnings).toEqual([
      expect.stringMatching(`Default platform configuration was rejected: .*${reason}`),
    ])
    // A path given explicitly has no fallback: the same rejection now ends the start.
    await expect(start(appPath.platformConfigPath)).rejects.toThrow(
      'Specified platform configuration is invalid',
    )
    // The signature file stays behind, but the loader looks for the document first and reports it
    // as missing.
    await device.files.remove(appPath.platformConfigPath)
    await expect(start(appPath.platformConfigPath)).rejects.toThrow(
      'Specified platform configuration is missing',
    )
  },
)

test('never accepts a configuration older than one that it has accepted before', async () => {
  const { start, place, device, appPath, warnings } = await machine()
  const document = platformDocument({ config_version: 7 })
  await place(document)
  await start()
  // Reversing the keys changes the text but not the digest, which is taken from JSON with sorted
  // keys. So the document equals the floor of version 7 and is accepted again.
  await place(Object.fromEntries(Object.entries(document).reverse()))
  expect(await start(), 'written in another order').toBe('torvane-test 7')

  await device.files.remove(appPath.platformConfigPath)
  // This copy parses but has no signature. With the floor at 7, the built-in version 5 can't step
  // in either.
  await device.files.write(appPath.acceptedPlatformConfigPath, '{"source": "{}"}')
  await expect(start()).rejects.toThrow('No current trusted platform configuration is available')
  expect(warnings).toEqual([
    expect.stringContaining('Accepted platform configuration was rejected'),
  ])
})

test('accepts nothing when what it accepted before can’t be read', async () => {
  const { start, device } = await machine()
  // One floor isn't JSON, the other has a version below 1. Both make the floor refuse every issue.
  for (const floor of ['x', '{"version":0}']) {
    await device.keys.write('torvane.platform.config.v1.torvane-test', floor)
    await expect(start()).rejects.toThrow('No current trusted platform configuration')
  }
})

test.each([
  [['--platform-config', 'a b'], 'a b'],
  [['--port', '1', '--platform-config=a=b', 'torvane://x'], 'a=b'],
  [['--platform-config-file=a'], undefined],
])('finds in the command line %j the file %s', (commandLine, path) => {
  expect(platformConfigArgument(commandLine)).toBe(path)
})

test.each([
  [['--platform-config'], '--platform-config requires a file path'],
  [['--platform-config', '--port'], '--platform-config requires a file path'],
  [['--platform-config= '], '--platform-config requires a file path'],
  [['--platform-config=a', '--platform-config', 'b'], 'Duplicate --platform-config argument'],
])('refuses the command line %j', (commandLine, message) => {
  expect(() => platformConfigArgument(commandLine)).toThrow(message)
})
