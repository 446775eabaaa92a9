/*
 * Draws an open menu as a stack of cards, one for each open level, from the view that `MenuState`
 * holds. A pick pushes a level on to that state, throws a switch in it, or hands the row's action
 * to `onPicked`; a change of the state draws the stack again. The unfolding bypasses React: its
 * progress goes straight into the CSS variable `--unfold`.
 */
import { Fragment, use, useLayoutEffect, useRef, useSyncExternalStore } from 'react'
import { stopAll } from '../common/stop-all.ts'
import { makeElastic } from '../controls/press/elastic-press.ts'
import { isFocusMovedByKey, moveFocus } from '../focus/focus-moved-by-key.ts'
import { BackLayerScope } from '../routes/back-layer-scope.tsx'
import { useRoute } from '../routes/route-context.ts'
import { PopupMenuCard } from './menu-card.tsx'
import { rowsIn, takeMenuKey } from './menu-keys.ts'
import { followMenuPresses } from './menu-press.ts'
import { MenuRow } from './menu-row.tsx'
import { levelsOf, type MenuLevel, type MenuState, pathOf } from './menu-state.ts'
import { type Popup, PopupScope } from './popup.ts'
import { hasSubmenu, type PopupMenuItem } from './popup-menu-item.ts'
import '../lists/divider.css'

interface PopupMenuProps {
  menu: MenuState
  label: string
  onPicked: (action: () => void) => void
}

/** The cards of a menu, in a popup. A submenu unfolds out of its row, over the card of that row. */
export function PopupMenu({ menu, label, onPicked }: PopupMenuProps) {
  const popup = use(PopupScope)!
  const { route } = useRoute()
  const view = useSyncExternalStore(menu.follow, () => menu.view)
  const levels = levelsOf(view)
  const box = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => animate(box.current!, menu, popup), [menu, popup])

  const topPath = levels.at(-1)!.path
  const formerPath = useRef(topPath)
  useLayoutEffect(() => {
    // The former path has to be read before the next line replaces it: after a submenu has closed,
    // it is the path of the row that opened it, which gets the focus back.
    if (route.isModal) focusTopCard(box.current!, formerPath.current)
    formerPath.current = topPath
  }, [route, topPath])

  const unfold = (row: HTMLElement, index: number) => {
    const card = row.closest<HTMLElement>('.menu-card')!
    const list = row.offsetParent!
    // Finds where the row is seen, not where it is laid out: `offsetTop` ignores scrolling. With a
    // card at 0, a row at 100 and a list scrolled by 40, this gives 0 + 8 + 100 - 40 = 68.
    const top = card.offsetTop + 8 + row.offsetTop - list.scrollTop
    menu.push({ index, top, height: row.offsetHeight, width: card.offsetWidth })
  }

  const rowOf = (level: MenuLevel, index: number) => {
    const item = level.items[index]!
    const path = pathOf(level, index)
    const { onTap, keepOpen } = item
    // A switch thrown in this menu wins over the item, even when thrown to false, so the row
    // changes at once, whether or not `items` follows.
    const isChecked = view.thrown[path] ?? item.checked
    // The order decides: a row with children unfolds even if it has an action too. In the other
    // two cases the action exists, since `onPick` is left out for a row that has neither.
    const pick = (row: HTMLElement) => {
      if (hasSubmenu(item)) return unfold(row, index)
      if (!keepOpen) return onPicked(onTap!)
      menu.throwSwitch(path, !isChecked)
      onTap!()
    }
    const isFolding = view.isFolding && level.path === topPath
    return (
      <MenuRow
        key={index}
        {...{ item, path, isChecked }}
        isHeld={view.held === path}
        isExpanded={levels.some((open) => open.path === path)}
        onPick={onTap || hasSubmenu(item) ? (row) => isFolding || pick(row) : undefined}
      />
    )
  }

  // A submenu that is folding no longer counts as a step to go back. With levels root, A and B
  // this gives A and B, but only A while B folds.
  const openSubmenus = levels.slice(1, view.isFolding ? -1 : undefined)
  return (
    <div ref={box} className="popup-menu">
      {openSubmenus.map(({ path }) => (
        <BackLayerScope key={path} onExit={() => menu.pop()} />
      ))}
      {levels.map((level, index) => (
        <PopupMenuCard
          key={level.path}
          level={level}
          above={levels[index + 1]}
          depth={levels.length - 1 - index}
          unfold={menu.unfold}
          onTapBelow={() => view.isFolding || menu.pop()}
        >
          <div
            role="menu"
            tabIndex={-1}
            aria-label={level.owner?.item.label ?? label}
            onKeyDown={(event) => takeMenuKey(event, menu, () => route.close(null))}
          >
            {level.owner && (
              <MenuRow
                item={level.owner.item}
                path={level.path}
                isHeld={view.held === level.path}
                isExpanded
                onPick={() => menu.toggleTop()}
              />
            )}
            <div className="items">
              {sectionsOf(level.items).map(({ title, indexes }, place) => (
                <Fragment key={place}>
                  {(place > 0 || level.owner) && <hr className="divider" />}
                  <div role="group" aria-label={title}>
                    {title && (
                      <div className="section-title" aria-hidden="true">
                        {title}
                      </div>
                    )}
                    {indexes.map((row) => rowOf(level, row))}
                  </div>
                </Fragment>
              ))}
            </div>
          </div>
        </PopupMenuCard>
      ))}
    </div>
  )
}

/**
 * Keeps the rows' indexes in `items`, on which their paths depend. Four rows with a section at
 * index 2 give an untitled [0, 1] and then [2, 3]. The first row begins a group even without a
 * section, so `at(-1)` finds one.
 */
function sectionsOf(items: readonly PopupMenuItem[]) {
  const sections: { title?: string; indexes: number[] }[] = []
  for (const [index, { section }] of items.entries()) {
    if (section || index === 0) sections.push({ title: section?.title, indexes: [] })
    sections.at(-1)!.indexes.push(index)
  }
  return sections
}

function animate(box: HTMLElement, menu: MenuState, popup: Popup): () => void {
  popup.topCard = () =>
    box.querySelector('[data-submenu=true][data-covered=false] > .face')?.getBoundingClientRect()
  return stopAll(
    menu.follow(() => (popup.hasUnfolded ||= menu.view.steps.length > 0)),
    menu.unfold.follow((unfold) => box.style.setProperty('--unfold', `${unfold}`)),
    makeElastic(box, { hovers: false, pullBeyondBounds: true, isEnabled: () => !popup.hasPlatter }),
    followMenuPresses(box, menu, popup),
  )
}

/** Focuses the row whose submenu has closed, or else the checked or the first row. */
function focusTopCard(box: HTMLElement, formerPath: string): void {
  const card = box.querySelector<HTMLElement>('[data-covered=false] [role=menu]')!
  const rows = rowsIn(card.querySelector('.items')!).filter((row) => row.ariaDisabled !== 'true')
  const row =
    rows.find(({ dataset }) => dataset.path === formerPath) ??
    rows.find((row) => row.matches('[role=menuitemradio][aria-checked=true]')) ??
    rows[0]
  // After a press by finger or mouse, and when no row is enabled, the card itself takes the focus.
  moveFocus((isFocusMovedByKey() && row) || card)
}
