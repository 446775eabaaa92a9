import type { Channels } from './channels.ts'
import type { SqlDatabase } from './database.ts'
import type { Files } from './files.ts'
import type { Http } from './http.ts'
import type { KeyStore } from './key-store.ts'
import type { Links } from './links.ts'
import type { Network } from './network.ts'
import type { PreferenceStore } from './preference-store.ts'
import type { System } from './system.ts'
import type { Visits } from './visits.ts'
import type { WebViews } from './web-views.ts'

/**
 * What the app needs from the machine it runs on, one service for each need.
 *
 * The host implements it directly, and the page's client offers it over a socket. So that both behave alike, every
 * method of a service
 * - is asynchronous, and starts in the order in which it was called;
 * - takes and returns plain values only: texts, numbers, bigints, booleans, null, undefined, bytes (`Uint8Array`),
 *   arrays and plain objects of these;
 * - may take callbacks for progress or events while the call runs: as an argument of their own or as a member of an
 *   options object. They return nothing;
 * - may take an `AbortSignal` in the same places. Aborting ends the call with a `DeviceError` of kind "cancelled";
 * - fails with a `DeviceError`, whose kind a caller may decide by.
 *
 * Following events is a call like any other: it runs until its signal is aborted.
 */
export interface Device {
  readonly system: System
  readonly files: Files
  readonly preferences: PreferenceStore
  readonly keys: KeyStore
  readonly channels: Channels
  readonly http: Http
  readonly network: Network
  readonly links: Links
  readonly visits: Visits
  readonly webViews: WebViews
  readonly database: SqlDatabase
}
