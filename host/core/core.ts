/*
 * Builds the object that answers the app's calls to the proxy core, keeping its state in the
 * closure of one function. A setup call turns a profile into a routing, loads its providers,
 * places the port and then hands the routing to the traffic object, from which the listener and
 * the later calls read it. Calls that change the configuration or the port go through one task
 * queue, while queries, tests and provider updates run directly. When a configuration fails or is
 * closed, a routing that refuses traffic takes its place, so there is always a routing to read
 * settings from.
 */
import { readFile, rm } from 'node:fs/promises'
import { join, parse } from 'node:path'
import type { CoreEvent, CoreMethods, VpnOptionsState } from '../../device/core-protocol.ts'
import { AllowedPaths } from '../storage/allowed-paths.ts'
import { readTextIfThere } from '../storage/read-file.ts'
import { replaceFile } from '../storage/replace-file.ts'
import { TaskQueue } from '../storage/task-queue.ts'
import {
  layOver,
  readConfiguration,
  readSettings,
  type Settings,
} from './configuration/configuration.ts'
import {
  type Document,
  readDocument,
  readProfile,
  readProfileBase,
} from './configuration/profile.ts'
import { Section } from './configuration/section.ts'
import { convertShareLinks } from './configuration/share-links.ts'
import { CoreFailure, rejected } from './core-failure.ts'
import { Delays } from './delays.ts'
import { Listener } from './port/listener.ts'
import { Routing } from './routing.ts'
import { packRuleSet, readRuleSet } from './rules/rule-set.ts'
import { Bounds } from './traffic/bounds.ts'
import { Traffic } from './traffic/traffic.ts'

/** The methods of the protocol as the core implements them, synchronously or not. */
export type CoreServer = {
  /**
   * Mapped over the protocol's own method list, so a method added there fails to compile until the
   * core implements it. Callers must await the result, since an implementation may return a plain
   * value or a promise.
   */
  [Method in keyof CoreMethods]: (
    ...args: Parameters<CoreMethods[Method]>
  ) => ReturnType<CoreMethods[Method]> | Promise<ReturnType<CoreMethods[Method]>>
}

/** The proxy core. It accesses only files below its home directory. */
export function createCore(home: string, tell: (event: CoreEvent) => void): CoreServer {
  const paths = new AllowedPaths([home])
  const providersRoot = join(home, 'profiles', 'providers')
  const ruleSets = join(home, 'providers', 'rules')
  const delays = new Delays()
  const createRouting = (document: Document, own = providersRoot, selected = {}) =>
    new Routing(
      readConfiguration(document),
      { own, prepared: [join(home, 'profiles'), join(home, 'providers')] },
      selected,
      delays,
    )

  let initialized = false
  /** Whether the core has received a configuration, even an invalid one. */
  let isSetUp = false
  /** Whether `config.close` has taken the configuration away. A page must then treat the core as a new one. */
  let isClosed = false
  // Gates only the log events that come from the traffic object. Other events, such as
  // `lanRefused`, are told whatever its value.
  let tellsLog = false
  // Stored by `vpn.prepare` and read at `listener.start`, so preparing has no effect until the
  // next start. It isn't cleared, and a further start without a new preparation uses the same
  // options again.
  let nextOptions: VpnOptionsState | undefined
  const changes = new TaskQueue()
  // Starts with a routing made from an empty document, because the listener and `closedRouting`
  // read the current settings before any setup has happened.
  const traffic = new Traffic(createRouting({}), delays, (event) => {
    if (tellsLog || event.type !== 'log') tell(event)
  })
  /** A routing that refuses all traffic, and keeps the settings of the port. */
  const closedRouting = () => {
    // The settings are carried over because the defaults of an empty document could otherwise move
    // the port while the configuration is unusable.
    const routing = createRouting({})
    routing.settings = traffic.routing.settings
    return routing
  }
  const listener = new Listener(
    traffic.routing.settings,
    {
      // Read through a function at each use, so that a new routing or changed settings apply
      // without building another listener.
      authentication: () => traffic.routing.settings.authentication,
      carry: (destination, client, use) => traffic.carry(destination, client, use),
    },
    () => traffic.passSecond(),
  )
  /**
   * Moves the port to where the settings want it. If another program uses it on an address in the network, it opens for
   * this machine only. Returns the settings that then apply.
   */
  const placePort = async (settings: Settings, open = async () => {}): Promise<Settings> => {
    // Adapts first and opens second, so that the port opens with the new settings. Both steps sit
    // here so that a failure in either one leads to the same second attempt.
    const follow = async (settings: Settings) => {
      await listener.adapt(settings)
      await open()
      return settings
    }
    try {
      return await follow(settings)
    } catch (error) {
      // Without `allow-lan` there is nothing narrower to fall back to, so the caller gets the
      // error.
      if (!settings['allow-lan']) throw error
      // For example, settings with `allow-lan` true and port 7890 are tried again with `allow-lan`
      // false and the same port. If that works, `lanRefused` is told with 7890; if it fails too,
      // its error reaches the caller and no event is told.
      const alone = await follow({ ...settings, 'allow-lan': false })
      tell({ type: 'lanRefused', data: settings['mixed-port'] })
      return alone
    }
  }
  const download = (url: string) => traffic.download(url, listener.isOpen)

  return {
    'core.initialized': () => initialized && !isClosed,
    'core.init'({ 'home-dir': directory }) {
      if (paths.find(directory) !== paths.find(home))
        throw new CoreFailure('invalid_call', 'The core works in another directory.')
      // Only marks the core as ready. The directory was fixed when the core was created, so the
      // call can confirm it but not change it.
      initialized = true
    },

    'config.setup': ({ base, 'selected-map': selected, options = {} }) =>
      changes.run(async () => {
        try {
          const document = base
            ? layOver(
                (await readProfile(paths.find(base.path))).document,
                readDocument(base.overlay),
                base['default-rules'] ?? [],
                base['fallback-target'] ?? undefined,
              )
            : readDocument((await readTextIfThere(join(home, 'config.yaml'))) ?? '')
          // A profile at `profiles/12.yaml` gets the provider directory `profiles/providers/12`,
          // the same one that `profile.clearEffect` removes for id 12. Without a base this is
          // undefined, and `createRouting` falls back to the common root.
          const own = base && join(providersRoot, parse(base.path).name)
          const isEmpty = Object.keys(document).length === 0
          const routing = isEmpty ? closedRouting() : createRouting(document, own, selected)
          await routing.loadProviders((text) => traffic.log('warning', text))
          // Stores the settings that really apply, which may have `allow-lan` turned off. This
          // comes before `traffic.use`, so the former routing stays in place until the providers
          // are loaded and the port is set.
          routing.settings = await placePort(routing.settings)
          traffic.use(routing, options)
        } catch (error) {
          // The person may have changed something, so traffic must not go on by the former configuration.
          traffic.use(closedRouting(), options)
          throw error
        } finally {
          // Set after a failure as well: `proxy.list` then answers from the refusing routing
          // instead of reporting that the core has no configuration.
          isSetUp = true
          isClosed = false
        }
      }),
    'config.close': () =>
      changes.run(() => {
        isSetUp = false
        // Makes `core.initialized` answer false although `initialized` stays true. The next
        // `config.setup` resets it, even one that fails.
        isClosed = true
        traffic.use(closedRouting(), traffic.options)
        traffic.connections.endAll()
      }),
    'config.update': ({ options, ...changed }) =>
      changes.run(async () => {
        const { routing } = traffic
        // The current settings serve as the base, so a call that names only some of them leaves
        // the others as they are.
        const settings = readSettings(new Section('The settings', changed), routing.settings)
        // If the port can't be placed, this throws before anything is stored, and the former
        // settings and options remain.
        routing.settings = await placePort(settings)
        traffic.use(routing, { ...traffic.options, ...options })
      }),
    async 'config.validate'({ path }) {
      try {
        // The routing is built only for the errors this raises and then dropped. No provider is
        // loaded and the port isn't touched, so a valid result says nothing about those.
        createRouting((await readProfile(paths.find(path))).document)
        return ''
      } catch (error) {
        // Problems of the profile come back as text, with an empty string for a valid one. Other
        // errors still reject the call.
        if (error instanceof CoreFailure) return error.message
        throw error
      }
    },
    async 'config.read'({ path }) {
      const { rules: rule, ...others } = (await readProfile(paths.find(path))).document
      return { ...others, rule }
    },
    async 'config.decrypt'({ path, 'secret-key': key }) {
      return await decryptAge(await readFile(paths.find(path)), key)
    },
    'profile.base': ({ path }) => readProfileBase(paths.find(path)),
    async 'profile.clearEffect'({ 'profile-id': id }) {
      // `BigInt` throws on text that isn't an integer, so an id such as `../x` can't become part
      // of the path of this recursive removal. With `force`, a directory that doesn't exist is no
      // error.
      await rm(paths.find(join(providersRoot, String(BigInt(id)))), {
        recursive: true,
        force: true,
      })
    },
    'proxy.convert': async ({ path }) =>
      convertShareLinks(await readFile(paths.find(path), 'utf8')),

    'provider.list': () => traffic.routing.providers.all.map(({ state }) => state),
    async 'provider.update'({ name }) {
      for (const provider of traffic.routing.providers.find(name))
        await traffic.updateProvider(provider, listener.isOpen)
    },
    async 'ruleSet.compile'({ name, url }) {
      // Checked against the rule set directory alone, which is narrower than the home directory
      // used for other paths.
      const file = new AllowedPaths([ruleSets]).find(join(ruleSets, name))
      const content = url ? await download(url) : await readFile(file)
      const set = readRuleSet(content)
      // Only a valid download may replace the former rule set.
      if (url) await replaceFile(file, content)
      const { behavior, format } = set
      // A set named `ads` that is neither classical nor already `mrs` also gets a packed copy,
      // `ads.mrs`, beside the source file.
      if (behavior !== 'classical' && format !== 'mrs')
        await replaceFile(`${file}.mrs`, packRuleSet(set))
      return { behavior, format }
    },

    'proxy.list'() {
      // An empty list would mean that there are no lines, and make the app disconnect.
      if (!isSetUp) throw new CoreFailure('core_unavailable', 'The core has no configuration yet.')
      return traffic.routing.outbounds.list()
    },
    'proxy.select': ({ 'group-name': group, 'proxy-name': name }) =>
      traffic.routing.outbounds.select(group, name),
    'proxy.testDelay': ({ 'proxy-name': name, 'test-url': url, timeout }) =>
      traffic.test(name, url, timeout),

    'traffic.current': ({ 'only-proxy': onlyProxied = false }) =>
      traffic.connections.lastSecond(onlyProxied),
    'traffic.total': ({ 'only-proxy': onlyProxied = false }) =>
      traffic.connections.total(onlyProxied),
    'traffic.reset'() {
      traffic.connections.resetTotal()
    },
    'connection.list': () => ({ connections: traffic.connections.list() }),
    'connection.reset'() {
      traffic.resolver.forget()
    },
    'connection.closeAll'() {
      traffic.connections.endAll()
    },
    'log.start'() {
      tellsLog = true
    },
    'log.stop'() {
      tellsLog = false
    },
    'vpn.prepare'(options) {
      nextOptions = options
    },
    'listener.start': () =>
      changes.run(async () => {
        const { routing } = traffic
        traffic.bounds = new Bounds(nextOptions, (text) => traffic.log('warning', text))
        // Opening is passed into `placePort`, so that a port refused on the network at this moment
        // also gets the attempt for this machine only.
        routing.settings = await placePort(routing.settings, () => listener.start())
      }),
    'listener.stop': () =>
      changes.run(() => {
        traffic.connections.endAll()
        return listener.stop()
      }),
  }
}

async function decryptAge(content: Buffer, key: string): Promise<string> {
  // Imported here so that the library loads only once a profile has to be decrypted.
  const { armor, Decrypter } = await import('age-encryption')
  const decrypter = new Decrypter()
  try {
    decrypter.addIdentity(key.trim())
    // The `await` matters: a promise returned without it would reject outside the `try`, and the
    // caller would get the library's error instead of the message below. A malformed key, damaged
    // armor and a key that doesn't fit all end in that one message.
    return await decrypter.decrypt(armor.decode(content.toString()), 'text')
  } catch {
    throw rejected('The profile can’t be decrypted with this key.')
  }
}
