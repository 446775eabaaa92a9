/*
 * Runs the controller against a real core on a device whose data lives in a temporary folder. The
 * tests share that core and one profile file, which each test writes before using it, so they
 * depend on running one after another. The last test shuts the core down.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { armor, Encrypter, generateIdentity, identityToRecipient } from 'age-encryption'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { serviceChannel } from '../../../device/channels.ts'
import { createDevice } from '../../../host/device.ts'
import { AppPath } from '../../common/machine/app-path.ts'
import { openProfile } from '../configuration/raw-profile.ts'
import { AgeSecretKeyRequiredException, CoreController } from './controller.ts'
import { CoreHandlerInterface } from './handler-interface.ts'
import { CoreMethodException } from './method-exception.ts'
import { CoreOptions } from './setup-params.ts'

// Starting a core is slow, so all tests share one.
const cleanUp = new AsyncDisposableStack()
const dataFolder = mkdtempSync(join(tmpdir(), 'torvane-test-'))
// The stack disposes in reverse order, so the folder registered first is deleted last, after
// anything that `createDevice` adds to the stack.
cleanUp.defer(() => rmSync(dataFolder, { recursive: true, force: true }))
afterAll(() => cleanUp.disposeAsync())

const device = createDevice({ dataFolder, cleanUp, exit: () => {} })
const appPath = new AppPath(await device.system.directories())
const core = new CoreHandlerInterface(device.channels, device.files)
const controller = new CoreController(core, device.files, appPath)
/**
 * The same file that the controller finds for the profile id `7n`, since it turns the id into the
 * text "7".
 */
const path = appPath.getProfilePath('7')

beforeAll(async () => {
  await device.channels.call(serviceChannel, 'init')
  await controller.init(0)
})

const line = { name: 'Tokyo', type: 'socks5', server: '127.0.0.1', port: 1 }
const profile = JSON.stringify({ proxies: [line], rules: ['MATCH,Tokyo'] })

test('a good profile is valid, and read with its rules', async () => {
  await device.files.write(path, profile)
  expect(await controller.validateProfile(path, '')).toBeUndefined()
  expect(openProfile(await controller.readConfig(7n))).toEqual(JSON.parse(profile))
  const { base } = await controller.getProfileBase(7n)
  expect(base).toMatchObject({ config: { proxies: [line] }, matchRules: ['MATCH,Tokyo'] })
})

// The first validation fails, the links are converted, and the file is overwritten with a profile
// that is validated again. Reading it back therefore shows the converted line.
test('a list of share links becomes a profile', async () => {
  await device.files.write(path, 'socks5://127.0.0.1:1080#Osaka\n')
  expect(await controller.validateProfile(path, '')).toBeUndefined()
  const { proxies } = openProfile(await controller.readConfig(7n))
  expect(proxies).toMatchObject([{ name: 'Osaka', port: 1080 }])
})

test('a text that is neither a profile nor share links keeps its error and content', async () => {
  await device.files.write(path, '<html>')
  // Conversion yields no proxies, so the first error is returned before anything is written.
  expect(await controller.validateProfile(path, '')).toContain('configuration')
  expect(await device.files.readText(path)).toBe('<html>')
})

test('an encrypted profile needs its key, and is decrypted in its place', async () => {
  const identity = await generateIdentity()
  const encrypter = new Encrypter()
  encrypter.addRecipient(await identityToRecipient(identity))
  await device.files.write(path, armor.encode(await encrypter.encrypt(profile)))
  // Without a key the call throws before touching the file, which is why the next call can still
  // decrypt it.
  await expect(controller.validateProfile(path, '')).rejects.toThrow(AgeSecretKeyRequiredException)
  expect(await controller.validateProfile(path, identity)).toBeUndefined()
  expect(await device.files.readText(path)).toBe(profile)
})

test('a long answer comes through a file, which is deleted', async () => {
  // Enough lines to make the core put its answer in a file. `readConfig` then returns unparsed
  // bytes, which `openProfile` has to read, and `getProfileBase` parses its answer on a worker.
  const many = Array.from({ length: 5000 }, (_, index) => ({ ...line, name: `Line ${index}` }))
  await device.files.write(path, JSON.stringify({ proxies: many }))
  expect(openProfile(await controller.readConfig(7n)).proxies).toHaveLength(5000)
  const { base } = await controller.getProfileBase(7n)
  expect(openProfile(base.config).proxies).toHaveLength(base.proxyCount)
  expect(await device.files.list(join(dataFolder, 'core-answers'))).toEqual([])
})

test('a setup and what starts with it fail together, once both have ended', async () => {
  await device.files.write(path, profile)
  // The overlay's rule points to "Gone", which is not among the profile's proxies, so the core
  // rejects the configuration.
  const base = {
    path,
    overlay: JSON.stringify({ rules: ['MATCH,Gone'] }),
    fallbackTarget: null,
    defaultRules: [],
  }
  const options: CoreOptions = {
    ...CoreOptions.defaults,
    testUrl: '',
    skipCertVerify: false,
    delayTestTimeout: 1,
  }
  const params = { base, selectedMap: new Map(), options }
  // Without a second task the core's exception arrives as it is, not wrapped in an aggregate.
  await expect(controller.setupConfig(params)).rejects.toMatchObject({ code: 'config_rejected' })
  const preload = vi.fn(() => Promise.reject(new Error('Port taken.')))
  const failure: unknown = await controller.setupConfig(params, preload).catch((error) => error)
  // The order is fixed: the setup's error comes first and the preload's second, whichever fails
  // earlier.
  expect(failure).toMatchObject({
    errors: [expect.any(CoreMethodException), new Error('Port taken.')],
  })
  // The text joins both messages with a space, so the rejected rule and the preload's error can
  // both be read from it.
  expect(String(failure)).toMatch(/"Gone".* Port taken\.$/)
})

// Must stay last, because it stops the core that the other tests need. The code comes from the
// error inside the answer; a failure of the channel itself would give `transport_error`.
test('a call without a core is refused as such', async () => {
  await device.channels.call(serviceChannel, 'shutdown')
  await expect(core.getTraffic(true)).rejects.toMatchObject({ code: 'core_unavailable' })
})
