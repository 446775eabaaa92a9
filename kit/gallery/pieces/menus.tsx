/*
 * Puts a page with menus into a device frame that has a navigator of its own. The same menu items
 * feed the bar's button, through a PopupAnchor, and a row that opens its popup by hand; other rows
 * have value menus whose choice stays in the row. Picks from the shared items end up in the footer
 * of the first section.
 */
import { type MouseEvent, useRef, useState } from 'react'
import { TextButton } from '../../controls/button.tsx'
import { IconButton } from '../../controls/icon-button.tsx'
import { TonalButtonTheme } from '../../controls/tonal-button.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { ListRow } from '../../lists/list-row.tsx'
import { ListSection } from '../../lists/list-section.tsx'
import { showAnchoredPopup } from '../../popups/anchored-popup.tsx'
import { MenuState } from '../../popups/menu-state.ts'
import { PopupAnchor } from '../../popups/popup-anchor.tsx'
import { PopupMenu } from '../../popups/popup-menu.tsx'
import type { PopupMenuItem } from '../../popups/popup-menu-item.ts'
import { PopupValueText } from '../../popups/popup-value-text.tsx'
import { BaseNavigator } from '../../routes/base-navigator.tsx'
import { Navigator } from '../../routes/navigator.tsx'
import { useRoute } from '../../routes/route-context.ts'
import { AppBar } from '../../shell/bars/app-bar.tsx'
import { LumiraScaffold } from '../../shell/scaffold.tsx'
import { ViewScope } from '../../shell/view-scope.ts'
import './routes.css'

/** Menus that grow out of a bar's button and out of the values of rows. */
export function Menus() {
  // Made in a state initializer, so one navigator lasts as long as the component. A plain `new`
  // here would hand Navigator another one on each render.
  const [navigator] = useState(() => new BaseNavigator())
  return (
    <div className="device" data-mobile>
      <ViewScope value="mobile">
        <Navigator navigator={navigator}>
          <MenusPage />
        </Navigator>
      </ViewScope>
    </div>
  )
}

export function MenusPage() {
  const [picked, setPicked] = useState('nothing yet')
  // The spread comes last, so `more` can replace the default tap. Paste relies on this: its
  // explicit `onTap: undefined` takes the handler away, whereas leaving the property out would
  // keep it.
  const row = (label: string, more?: Partial<PopupMenuItem>): PopupMenuItem => ({
    label,
    onTap: () => setPicked(label),
    ...more,
  })
  // Covers plain, sectioned, checked and nested entries; "Installed" lies three levels deep, under
  // "Sort" and "By time".
  const items = [
    row('Select all', { glyph: Glyphs.selectAll }),
    row('Copy', { glyph: Glyphs.copy, subtitle: 'The names of all apps' }),
    row('Paste', { glyph: Glyphs.clipboard, onTap: undefined }),
    row('System apps', { section: { title: 'Show' }, keepOpen: true, checked: false }),
    row('Sort', {
      section: {},
      children: [
        row('By name', { checked: true }),
        row('By use', { checked: false }),
        row('By time', { children: [row('Installed'), row('Updated')] }),
      ],
    }),
  ]
  const more = (
    <PopupAnchor items={items}>
      <IconButton tooltip="More">
        <GlyphIcon glyph={Glyphs.more} />
      </IconButton>
    </PopupAnchor>
  )
  return (
    <LumiraScaffold
      bar={
        <TonalButtonTheme size="bar">
          <AppBar title="Menus" actions={more} />
        </TonalButtonTheme>
      }
    >
      <div className="device-rows">
        <ListSection title="Options" footer={`Picked in the bar: ${picked}`}>
          <Options title="Theme" options={['Light', 'Dark', 'As the system has it']} />
          <Options title="Line" options={lines} />
          <PointMenu items={items} />
        </ListSection>
        <ListSection title="Below">
          {lines.map((line) => (
            <Options key={line} title={line} options={['Direct', 'Proxy', 'Blocked']} />
          ))}
        </ListSection>
      </div>
    </LumiraScaffold>
  )
}

/** A row with a menu that isn't modal, and doesn't cover the button that opens it. */
function PointMenu({ items }: { items: readonly PopupMenuItem[] }) {
  const { navigator } = useRoute().route
  const open = ({ currentTarget }: MouseEvent) => {
    // Measured once, at the click, and used for both the anchor and the area to avoid.
    const button = currentTarget.getBoundingClientRect()
    // A new state for each opening, so nothing carries over from the menu before.
    const menu = new MenuState(items)
    showAnchoredPopup(
      navigator,
      (close) => <PopupMenu menu={menu} label="Here" onPicked={close} />,
      {
        // Without a width and height the DOMRect is a point, the button's top left corner. For a
        // button of 60 by 32 at (200, 300), the anchor is (200, 300), while `avoid` reaches to
        // (260, 332).
        anchor: () => new DOMRect(button.x, button.y),
        placement: 'belowPoint',
        avoid: button,
        modal: false,
        elevated: false,
      },
    )
  }
  return (
    <ListRow
      title="A menu that is not modal"
      trailing={<TextButton onClick={open}>Open</TextButton>}
    />
  )
}

/**
 * The running number makes each text unique, which matters as the texts are React keys for the
 * rows below as well as options of a menu.
 */
const lines = Array.from({ length: 20 }, (_, line) => `🇯🇵 Tokyo ${line + 1} 🚀`)

function Options({ title, options }: { title: string; options: string[] }) {
  // Starts with the middle option: index 1 of three, index 10 of twenty, which is Tokyo 11. The
  // assertion needs at least one option.
  const [value, setValue] = useState(options[options.length >> 1]!)
  // Lets a tap anywhere on the row open the menu that belongs to the button at its end. The ref is
  // set by the time a tap can come, since the anchor is always rendered with the row.
  const menu = useRef<{ open(): void }>(null)
  const items = options.map((label) => ({
    label,
    checked: label === value,
    onTap: () => setValue(label),
  }))
  const button = (
    <PopupAnchor ref={menu} items={items} bareSource>
      <TextButton>
        <PopupValueText text={value} />
      </TextButton>
    </PopupAnchor>
  )
  return <ListRow title={title} trailing={button} onTap={() => menu.current!.open()} />
}
