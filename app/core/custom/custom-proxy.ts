import { anyJson, bigint, listOf, mapOf, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { type ProxyField, proxyFields } from './proxy-field.ts'

/** A proxy that the person has added, for use in custom profiles. */
export const CustomProxy = record({
  id: bigint,
  /** As the core's configuration describes it, passwords included. */
  definition: mapOf(anyJson),
  /** A fractional index key. */
  order: string.orNull,
  /** The options that the person left empty on purpose. Unknown ones, from other versions, are dropped. */
  emptyOptions: listOf(string)
    .through<ReadonlySet<ProxyField>>(
      (names) => new Set(names.filter(isProxyField)),
      (options) => [...options],
    )
    .or(new Set()),
})
export interface CustomProxy extends ValueOf<typeof CustomProxy> {}

const isProxyField = (name: string): name is ProxyField => Object.hasOwn(proxyFields, name)
