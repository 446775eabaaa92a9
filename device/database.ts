import { Decoder, Encoder, type Frame } from './codec.ts'

/**
 * The app's database, one SQLite file. The first statement opens it.
 *
 * Statements run one at a time, and are answered in the order in which they were given.
 */
export interface SqlDatabase {
  /**
   * Runs a statement once for each row of parameters: for all of them or, when one fails, for none. A statement within
   * a transaction passes its number; any other waits until the transaction has ended.
   */
  run(statement: string, parameters: PackedRows, transaction?: number): Promise<Outcome>
  /**
   * Begins a transaction when its turn has come, passes its number to `onBegun`, and holds the database until the
   * signal is aborted. Unless it was committed by then, it is rolled back, as when one of its statements fails.
   */
  transaction(onBegun: (transaction: number) => void, signal: AbortSignal): Promise<void>
  commit(transaction: number): Promise<void>
  /** Deletes the file, also a damaged one. The next statement makes a new one. */
  clear(): Promise<void>
}

export interface Outcome {
  columns: readonly string[]
  /** Whole numbers are bigints. */
  rows: PackedRows
  /** How many rows were inserted, updated and deleted, not counting cascaded deletions. */
  changes: number
  /** The tables that the statement reads. */
  reads: readonly string[]
  /** The tables that the statement may have changed, cascaded deletions included. */
  writes: readonly string[]
}

export type SqlValue = null | number | bigint | string
export type SqlRow = readonly SqlValue[]

/** Encoded rows. The layers between the app and the database pass them on without decoding them. */
export type PackedRows = readonly Frame[]

export const packRows = (rows: readonly SqlRow[]): PackedRows => encoder.encode(rows)

export function unpackRows(packed: PackedRows): SqlRow[] {
  let rows: SqlRow[] = []
  const decoder = new Decoder((value) => {
    rows = value as SqlRow[]
  })
  for (const frame of packed) decoder.read(frame)
  return rows
}

const encoder = new Encoder()
