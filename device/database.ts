/**
 * The app's database, one SQLite file. The first statement opens it.
 *
 * Statements run one at a time, in the order in which they were given. A whole number in a row is always a bigint.
 */
export interface SqlDatabase {
  /**
   * Runs a statement once for each row of parameters: for all of them or, when one fails, for none. What belongs to a
   * transaction names it; everything else waits until that is over.
   */
  run(statement: string, parameters: readonly SqlRow[], transaction?: number): Promise<Outcome>
  /**
   * Begins a transaction when its turn has come, tells the number by which its statements name it, and holds the
   * database until the signal is aborted. It is undone when it was not committed by then, or when a statement fails.
   */
  transaction(onBegun: (transaction: number) => void, signal: AbortSignal): Promise<void>
  commit(transaction: number): Promise<void>
  /** Deletes the file, also a damaged one. The next statement makes a new one. */
  clear(): Promise<void>
}

export type SqlValue = null | number | bigint | string
export type SqlRow = readonly SqlValue[]

export interface Outcome {
  columns: readonly string[]
  rows: readonly SqlRow[]
  /** How many rows were inserted, updated and deleted, without those that went with a deleted one. */
  changes: number
  /** The tables that the statement reads. */
  reads: readonly string[]
  /** The tables that it may have changed, also those from which rows went with a deleted one. */
  writes: readonly string[]
}
