import { type MouseEvent, type ReactNode, useRef } from 'react'
import { Checkbox } from '../../../kit/controls/checkbox.tsx'
import { Switch } from '../../../kit/controls/switch.tsx'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { ListRow, type ListRowProps } from '../../../kit/lists/list-row.tsx'
import type { View } from '../../../kit/routes/base-navigator.tsx'
import { OpenContainer } from '../../../kit/routes/container/open-container.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { showExtend } from '../../../kit/sheets/show-sheet.tsx'
import { useIsMobileView } from '../../../kit/shell/view-scope.ts'
import { OptionsButton, type OptionsProps } from './options-button.tsx'
import './list-item.css'

interface ListItemProps extends Omit<ListRowProps, 'leading'> {
  leading?: Glyph | ReactNode
}

/** The app's list row. Variants such as `<ListItem.toggle>` have a control or open a page. */
export function ListItem({ leading, ...row }: ListItemProps) {
  return <ListRow leading={isGlyph(leading) ? <GlyphIcon glyph={leading} /> : leading} {...row} />
}

ListItem.open = OpenItem
ListItem.next = NextItem
ListItem.options = OptionsItem
ListItem.toggle = ToggleItem
ListItem.checkbox = CheckboxItem

const isGlyph = (leading: ListItemProps['leading']): leading is Glyph =>
  !!leading && typeof leading === 'object' && 'shapes' in leading

type Words = Pick<ListItemProps, 'leading' | 'title' | 'subtitle'>

/** A row that opens a page. */
function OpenItem({ page, trailing, ...words }: Words & { page: View; trailing?: ReactNode }) {
  const navigator = useNavigator()
  const isMobile = useIsMobileView()
  const extend = () => void showExtend(navigator, page, { asPage: true, allowDragBack: true })
  // The same element for all window sizes, so that the row keeps the focus.
  const row = (open: () => void) => (
    <ListItem {...words} trailing={trailing || chevron} onTap={isMobile ? open : extend} />
  )
  return <OpenContainer transition="push" closedBuilder={row} openBuilder={page} />
}

/** A row with a chevron and a custom action. `trailing` stands before the chevron. */
function NextItem({ trailing, ...row }: Words & { trailing?: ReactNode; onTap: () => void }) {
  return (
    <ListItem
      {...row}
      trailing={
        <>
          {trailing}
          {chevron}
        </>
      }
    />
  )
}

const chevron = <GlyphIcon glyph={Glyphs.chevron} size={20} />

/** A row that shows the selected option and opens a menu of all. */
function OptionsItem<Value>({ leading, ...choice }: Pick<Words, 'leading'> & OptionsProps<Value>) {
  const menu = useRef<{ open(): void }>(null)
  const open = (event: MouseEvent) => {
    // The row is the `<label>` of its button, so the default action would press the button too.
    event.preventDefault()
    menu.current?.open()
  }
  return (
    <div style={{ display: 'contents' }} onClick={open}>
      <ListItem
        leading={leading}
        title={choice.title}
        control={<OptionsButton ref={menu} {...choice} />}
      />
    </div>
  )
}

interface FlagProps extends Words {
  title: string
  value: boolean
  onChanged: (value: boolean) => void
}

/** A row with a switch. */
function ToggleItem({ value, onChanged, ...words }: FlagProps) {
  return (
    <ListItem
      {...words}
      control={<Switch {...namesOf(words)} value={value} onChange={onChanged} />}
    />
  )
}

/** A row with a checkbox, which is disabled without `onChanged`. */
function CheckboxItem({
  value,
  onChanged,
  ...words
}: Words & { value: boolean; onChanged?: (value: boolean) => void }) {
  const box = (
    <Checkbox
      {...namesOf(words)}
      disabled={!onChanged}
      value={value}
      onChange={(value) => onChanged?.(value)}
    />
  )
  return <ListItem {...words} {...(onChanged ? { control: box } : { trailing: box })} />
}

/** Names the control after the row's title only. The `<label>` around it would add the subtitle. */
const namesOf = ({ title, subtitle }: Words) => ({
  'aria-label': typeof title === 'string' ? title : undefined,
  'aria-description': typeof subtitle === 'string' ? subtitle : undefined,
})
