import { renamedRuleSetsOfOverrides } from '../../core/configuration/overrides-references.ts'
import { sql } from '../../database/sql.ts'
import { provide } from '../../state/container/provide.ts'
import { profilesProvider } from '../profiles.ts'
import { customIds } from '../profiles-table.ts'
import { renameRuleProvider } from '../rules/rules-table.ts'
import { EditableList } from '../stored/stored-list.ts'
import type { ClashProvider } from './clash-provider.ts'
import { clashProvidersTable, queryClashProviders } from './clash-providers-table.ts'

/** The rule sets that the person added. */
export class ClashProviders extends EditableList<ClashProvider> {
  protected override readonly query = queryClashProviders()
  protected override readonly table = clashProvidersTable

  /** Also renames the rule set in the custom profiles and rules that refer to its label. */
  protected override store(provider: ClashProvider): Promise<void> {
    const { id, label } = provider
    return this.notifier(profilesProvider).rewriteCustom(async (transaction) => {
      // Read from the database: the list may not be loaded yet, or show a label that was not stored.
      const [stored] = await transaction.get(clashProvidersTable.readable(sql`WHERE id = ${id}`))
      await clashProvidersTable.put(transaction, [provider])
      if (!stored || stored.label === label) return undefined
      const profileIds = await transaction.get(customIds())
      await renameRuleProvider(transaction, profileIds, label, stored.label)
      const names = new Map([[stored.label, label]])
      return (profile) => ({
        ...profile,
        overrides: renamedRuleSetsOfOverrides(profile.overrides, names),
      })
    })
  }
}

export const clashProvidersProvider = provide(ClashProviders, { keepAlive: false })
