import { provide } from '../../state/container/provide.ts'
import { EditableList } from '../stored/stored-list.ts'
import type { IconSet } from './icon-set.ts'
import { iconSetsTable, queryIconSets } from './icon-sets-table.ts'

/** The icon sets that the person added. */
export class IconSets extends EditableList<IconSet> {
  protected override readonly query = queryIconSets()
  protected override readonly table = iconSetsTable
}

export const iconSetsProvider = provide(IconSets)
