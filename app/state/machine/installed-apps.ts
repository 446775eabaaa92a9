import { appChannel } from '../../../device/channels.ts'
import { followChannel } from '../../common/machine/follow-channel.ts'
import { parseJson } from '../../common/records/json.ts'
import { boolean, type Kind, listOf, string } from '../../common/records/kind.ts'
import { debouncer } from '../../common/tasks/keyed-tasks.ts'
import { TaskPool } from '../../common/tasks/task-pool.ts'
import { Package } from '../../core/package.ts'
import { Notifier } from '../container/notifier.ts'
import { provide } from '../container/provide.ts'
import { askAppChannel } from './app-channel.ts'
import { deviceProvider } from './device.ts'

/** Converts an icon's file to a picture that is safe to show in a page. */
type Decode = (bytes: Uint8Array<ArrayBuffer>, path: string) => Promise<Blob>

/** The apps of a phone or a desktop, in the machine's order; none until they were asked for. */
class InstalledApps extends Notifier<readonly Package[]> {
  readonly #icons = new Map<string, Promise<string | undefined>>()
  readonly #shownIcons = new Map<string, string>()
  readonly #iconPool = new TaskPool(8)

  protected override build(): readonly Package[] {
    const stop = followChannel(this.read(deviceProvider).channels, appChannel, ({ method }) => {
      // A single installation causes many such events.
      if (method === 'packagesChanged')
        debouncer.call('reloadPackages', () => this.getPackages(), 2000)
    })
    this.onDispose(stop)
    this.onDispose(() => debouncer.cancel('reloadPackages'))
    return []
  }

  /** Reloads the apps. The result shows only after `notBefore` has settled. */
  async getPackages(notBefore?: Promise<void>): Promise<void> {
    const [packages = []] = await Promise.all([this.#askList(Package, 'getPackages'), notBefore])
    this.state = [...new Map(packages.map((one) => [one.packageName, one])).values()]
  }

  /** The package names of apps made for mainland China; undefined where the machine can't tell. */
  getChinaPackageNames(): Promise<readonly string[] | undefined> {
    return this.#askList(string, 'getChinaPackageNames')
  }

  async isInstalledAppsPermissionGranted(): Promise<boolean> {
    return (await this.#ask(boolean, 'isInstalledAppsPermissionGranted')) ?? true
  }

  async requestInstalledAppsPermission(): Promise<boolean> {
    return (await this.#ask(boolean, 'requestInstalledAppsPermission')) ?? false
  }

  /** The URL of an app's icon, if it is loaded already. */
  getCachedPackageIcon(packageName: string): string | undefined {
    return this.#shownIcons.get(packageName)
  }

  getPackageIcon(packageName: string, decode: Decode): Promise<string | undefined> {
    const known = this.#icons.get(packageName)
    if (known) return known
    const icon = this.#iconPool.run(() => this.#loadIcon(packageName, decode))
    this.#icons.set(packageName, icon)
    icon.catch(() => this.#icons.delete(packageName))
    return icon
  }

  async #loadIcon(packageName: string, decode: Decode): Promise<string | undefined> {
    const path = await this.#ask(string, 'getPackageIcon', { packageName })
    const picture = path && (await this.read(deviceProvider).files.readBytes(path))
    if (!picture) return undefined
    const address = URL.createObjectURL(await decode(picture as Uint8Array<ArrayBuffer>, path))
    this.#shownIcons.set(packageName, address)
    return address
  }

  #ask<T>(kind: Kind<T>, method: string, options?: object): Promise<T | undefined> {
    return askAppChannel(this.read(deviceProvider).channels, kind, method, options)
  }

  /** Calls a method whose answer is a list as JSON text. */
  async #askList<T>(item: Kind<T>, method: string): Promise<readonly T[] | undefined> {
    const text = await this.#ask(string, method)
    return text === undefined ? undefined : listOf(item).fromJson(parseJson(text))
  }
}

export const packagesProvider = provide(InstalledApps)
