import { showFull } from '../../common/date-time.ts'
import { logLevels } from '../../common/log/log-level.ts'
import { oneOf, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** A line of the log that a person can read in the app: the core's, or the app's own. */
export const Log = record(
  {
    logLevel: oneOf(logLevels).or('info'),
    payload: string.or(''),
    /** When the app received it, in local time: "2024-05-01 13:45:09". */
    dateTime: string,
  },
  {
    names: { logLevel: 'LogLevel', payload: 'Payload' },
    upgrade: (json) => ({ ...json, dateTime: showFull(new Date()) }),
  },
)
export interface Log extends ValueOf<typeof Log> {}

/** A log line of the app itself. */
export const appLog = (payload: string): Log => Log.fromJson({ Payload: payload })
