import type { FixedList } from '../common/fixed-list.ts'
import { commonPrint } from '../common/log/log.ts'
import { appLog, type Log } from '../core/reports/log.ts'
import { provide } from './container/provide.ts'
import { Feed } from './feed.ts'
import { globalStateProvider } from './global-state.ts'

/** The log that a person can read in the app: the core's lines, and the app's own once the launch is over. */
export class Logs extends Feed<Log> {
  protected override readonly limit = 5000

  protected override build(): FixedList<Log> {
    const stop = commonPrint.follow((line, logLevel) => {
      if (this.read(globalStateProvider).attached) this.add({ ...appLog(line), logLevel })
    })
    this.onDispose(stop)
    return super.build()
  }
}

export const logsProvider = provide(Logs)
