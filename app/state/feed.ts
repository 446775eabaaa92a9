import { FixedList } from '../common/fixed-list.ts'
import { Notifier } from './container/notifier.ts'

/** The latest items of a frequent event. Listeners are notified once a frame, and the list is not copied. */
export abstract class Feed<T> extends Notifier<FixedList<T>> {
  protected override readonly oncePerFrame = true
  /** The maximum number of items. */
  protected abstract readonly limit: number

  protected override build(): FixedList<T> {
    return new FixedList<T>(this.limit)
  }

  add(item: T): void {
    this.state = this.state.append(item)
  }

  /** Replaces the items at these indexes. */
  replace(changes: ReadonlyMap<number, T>): void {
    this.state = this.state.replace(changes)
  }

  clear(): void {
    this.state = new FixedList<T>(this.limit)
  }
}
