import type { Delay } from '../../core/groups/delay.ts'
import { getGroup } from '../../core/groups/group.ts'
import type { Proxy } from '../../core/groups/proxy.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { appSettingProvider, currentProfileIdProvider } from '../../state/settings.ts'
import { groupsProvider, simpleCurrentGroupProvider } from '../groups.ts'
import { delayTargetProvider } from './delay-target.ts'
import { delayTestingGroupsProvider } from './delay-testing-groups.ts'
import { DelayTests } from './delay-tests.ts'
import { sortNumProvider } from './sorting.ts'

/** Runs delay tests of lines. */
class DelayTestAction extends Notifier<void> {
  readonly #tests = new DelayTests(this.read, this.notifier)
  #testedLines = ''
  /** The latest automatic test, which the launch waits for. */
  lineTest: Promise<void> | undefined

  protected override build(): void {
    this.listen(coreStatusProvider, (status) => {
      if (status !== 'connected') this.cancelDelayTests()
    })
    this.onDispose(() => this.#tests.dispose())
  }

  /** Tests all members of a group, unless such a test is running. */
  async delayTestPageGroup(groupName: string): Promise<void> {
    const group = getGroup(this.read(groupsProvider), groupName)
    const testingGroups = this.notifier(delayTestingGroupsProvider)
    if (!group || !testingGroups.start(groupName)) return
    try {
      await this.delayTest(group.all, group.testUrl)
    } finally {
      testingGroups.stop(groupName)
    }
  }

  /** Tests the lines that the proxies lead to, after which lists are sorted by the new delays. */
  async delayTest(proxies: readonly Proxy[], testUrl: string | null): Promise<void> {
    const targetOf = this.read(delayTargetProvider)
    const targets = proxies
      .map(({ name }) => targetOf(name, testUrl))
      .filter(({ proxyName }) => proxyName)
    const { delayTestTimeout } = this.read(appSettingProvider)
    if (await this.#tests.run(targets, delayTestTimeout)) this.notifier(sortNumProvider).add()
  }

  /** Stores a delay that the core has measured on its own. */
  setDelay(delay: Delay): void {
    this.#tests.setDelay(delay)
  }

  cancelDelayTests(): void {
    this.#tests.cancel()
    this.#testedLines = ''
  }

  /** Tests the main group's lines, unless the same ones were tested before. */
  testNewLines(): void {
    const group = this.read(simpleCurrentGroupProvider)
    if (!group || this.read(coreStatusProvider) !== 'connected') return
    // Each test ends with a reload of the groups, which calls this again.
    if (this.read(delayTestingGroupsProvider).has(group.name)) return
    // Sorted, since a delay test may change the order of the lines.
    const names = group.all.map(({ name }) => name).sort()
    const lines = [this.read(currentProfileIdProvider), group.name, ...names].join('\0')
    if (lines === this.#testedLines) return
    this.#testedLines = lines
    this.lineTest = this.delayTestPageGroup(group.name)
  }
}

export const delayTestActionProvider = provide(DelayTestAction)
