import { pause } from '../../common/tasks/pause.ts'
import { Notifier } from '../container/notifier.ts'
import { family, provide } from '../container/provide.ts'

/** Whether a view shows that it is busy. */
class Loading extends Notifier<boolean> {
  #running = 0

  protected override build(): boolean {
    return false
  }

  /** Shows the view as busy while the task runs, but for at least a second, so that it doesn't flicker. */
  async during<T>(task: () => Promise<T>): Promise<T> {
    this.#running++
    this.state = true
    const seen = pause(1000)
    try {
      return await task()
    } finally {
      void seen.then(() => {
        this.#running--
        this.state = this.#running > 0
      })
    }
  }
}

/** The views that show a loading state. */
export type LoadingTag = 'access' | 'checkUpdate' | 'proxies'

export const loadingProvider = family((_view: LoadingTag) => provide(Loading))
