import { seconds } from '../common/date-time.ts'
import { anyJson, integer, listOf, oneOf, string, type ValueOf } from '../common/records/kind.ts'
import { filledText, ifObject, isTrue, nameOr } from '../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../common/records/record.ts'

const triggers = ['launch', 'login', 'connect'] as const
/** An event after which a notice may pop up. */
export type PlatformNotificationTrigger = (typeof triggers)[number]

const Frequency = oneOf({
  onceDevice: 'once_device',
  daily: 'daily',
  everyTrigger: 'every_trigger',
})

const PlatformNotificationPopup = record({
  /** A required notice can only be closed by acknowledging it. */
  mode: nameOr('normal', ['required']),
  frequency: anyJson.through(
    (json) => Frequency.names.find((name) => Frequency.toJson(name) === json) ?? 'onceDevice',
    Frequency.toJson,
  ),
  triggers: listOf(anyJson)
    .through<readonly PlatformNotificationTrigger[]>(
      (names) => triggers.filter((trigger) => names.includes(trigger)),
      (known) => known,
    )
    .or([]),
})

export const PlatformNotificationAction = record(
  {
    type: string.or('none'),
    label: string.orNull,
    /** A destination in the app or on the website, depending on `type`. */
    route: string.orNull,
    url: string.orNull,
    /** Null means that it depends on the destination. */
    requiresLogin: anyJson
      .through(
        (json) => (typeof json === 'boolean' ? json : null),
        (flag) => flag,
      )
      .or(null),
  },
  { keys: snakeCase },
)
export interface PlatformNotificationAction extends ValueOf<typeof PlatformNotificationAction> {}

/** A notice from the service. Its texts are plain text, never HTML. */
export const PlatformNotificationItem = record(
  {
    id: filledText,
    title: filledText,
    kind: string.or('announcement'),
    severity: string.or('info'),
    /** Of several notices, the one with the highest priority pops up. */
    priority: integer.or(0),
    /** "system" is an alert about the account, "notice" an announcement. */
    source: nameOr('notice', ['system']),
    summary: string.or(''),
    contentText: string.or(''),
    imageUrl: string.orNull,
    publishedAt: integer
      .through(seconds.fromJson, (date) => Number(seconds.toJson(date)))
      .or(new Date(0)),
    /** The time of the last change, after which the notice counts as new. */
    updatedAt: integer.or(0),
    read: isTrue,
    acknowledged: isTrue,
    action: ifObject(PlatformNotificationAction).through<PlatformNotificationAction>(
      (action) => action ?? PlatformNotificationAction.defaults,
      (action) => action,
    ),
    popup: ifObject(PlatformNotificationPopup),
  },
  { keys: snakeCase },
)
export interface PlatformNotificationItem extends ValueOf<typeof PlatformNotificationItem> {}

export const PlatformNotificationFeed = record(
  {
    items: listOf(PlatformNotificationItem),
    /** The account's number of unread notices, which may exceed the number of `items`. */
    unreadCount: integer.or(0),
    /** The service's time in seconds since the epoch. */
    serverTime: integer.or(0),
  },
  { keys: snakeCase },
)
export interface PlatformNotificationFeed extends ValueOf<typeof PlatformNotificationFeed> {}

export const isRequired = ({ popup }: PlatformNotificationItem): boolean =>
  popup?.mode === 'required'

export const shouldOfferPopup = (item: PlatformNotificationItem): boolean =>
  item.popup !== null && !(isRequired(item) && item.acknowledged)

export const hasTrigger = (
  { popup }: PlatformNotificationItem,
  trigger: PlatformNotificationTrigger,
): boolean => popup?.triggers.includes(trigger) ?? false

export const fullText = ({ contentText, summary }: PlatformNotificationItem): string =>
  contentText || summary

export const newestFirst = (
  one: PlatformNotificationItem,
  other: PlatformNotificationItem,
): number => other.publishedAt.getTime() - one.publishedAt.getTime()
