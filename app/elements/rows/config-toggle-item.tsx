import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import type { Held } from '../../state/container/notifier.ts'
import type { NotifierProvider } from '../../state/container/provider.ts'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { ListItem } from './list-item.tsx'

export interface ConfigToggleItemWords {
  leading: Glyph
  title: string
  subtitle?: string
}

interface ConfigToggleItemProps<Settings> extends ConfigToggleItemWords {
  provider: NotifierProvider<Held<Settings>>
  /** The name of the boolean setting that the switch changes. */
  flag: { [Name in keyof Settings]: Settings[Name] extends boolean ? Name : never }[keyof Settings]
}

/** A list row with a switch for one of the app's settings. */
export function ConfigToggleItem<Settings>({
  provider,
  flag,
  ...words
}: ConfigToggleItemProps<Settings>) {
  const { notifier } = useContainer()
  return (
    <ListItem.toggle
      {...words}
      value={useProvider(provider, (settings) => settings[flag] === true)}
      onChanged={(value) =>
        notifier(provider).update((settings) => ({ ...settings, [flag]: value }))
      }
    />
  )
}
