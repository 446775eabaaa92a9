import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'

/** The names of the groups whose lines are being tested. */
export class DelayTestingGroups extends Notifier<ReadonlySet<string>> {
  protected override build(): ReadonlySet<string> {
    return new Set()
  }

  /** False when the group is already being tested. */
  start(name: string): boolean {
    if (this.state.has(name)) return false
    this.state = new Set([...this.state, name])
    return true
  }

  stop(name: string): void {
    this.state = new Set([...this.state].filter((other) => other !== name))
  }
}

export const delayTestingGroupsProvider = provide(DelayTestingGroups)
