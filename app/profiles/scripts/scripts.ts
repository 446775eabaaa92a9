/*
 * Supplies the list of scripts to the state container: the base class loads, follows and writes
 * it, given just a query and a table.
 */
import { provide } from '../../state/container/provide.ts'
import { EditableList } from '../stored/stored-list.ts'
import type { Script } from './script.ts'
import { queryScripts, scriptsTable } from './scripts-table.ts'

/** The person's scripts. */
export class Scripts extends EditableList<Script> {
  protected override readonly query = queryScripts()
  protected override readonly table = scriptsTable
}

export const scriptsProvider = provide(Scripts, { keepAlive: false })
