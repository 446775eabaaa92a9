/*
 * Defines how custom proxies and their dialers are stored, and builds the queries that read them.
 */
import { record, snakeCase } from '../../common/records/record.ts'
import { CustomProxy } from '../../core/custom/custom-proxy.ts'
import { ProxyDialer } from '../../core/custom/proxy-dialer.ts'
import { jsonText, restoredJsonText } from '../../database/columns.ts'
import { type Query, sql } from '../../database/sql.ts'
import { Table } from '../../database/table.ts'

const { definition, emptyOptions } = CustomProxy.fields

/**
 * `definition` and `emptyOptions` hold nested values, so each is kept as JSON text in one column.
 * A missing or damaged `emptyOptions` reads as an empty set, while `definition` names no such
 * fallback here.
 */
export const customProxiesTable = new Table<CustomProxy>(
  'custom_proxies',
  record(
    {
      ...CustomProxy.fields,
      definition: jsonText(definition),
      emptyOptions: restoredJsonText('string set', emptyOptions, new Set()).or(new Set()),
    },
    { keys: snakeCase },
  ),
)

export const proxyDialersTable = new Table<ProxyDialer>(
  'proxy_dialers',
  record(ProxyDialer.fields, { keys: snakeCase }),
  ['profile_id', 'proxy_id'],
)

/** All custom proxies in the person's order. */
export const queryCustomProxies = (): Query<CustomProxy> =>
  customProxiesTable.readable(sql`ORDER BY "order" NULLS LAST`)

/**
 * Dialers are read for one profile at a time, unlike the proxies above.
 */
export const queryProxyDialers = (profileId: bigint): Query<ProxyDialer> =>
  proxyDialersTable.readable(sql`WHERE profile_id = ${profileId}`)
