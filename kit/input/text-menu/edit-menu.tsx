/*
 * Measures the labels in a hidden ruler, then draws them as a bar of cells or, once unfolded, as a
 * card of rows. The first render holds only the ruler; the layout effect stores the widths and the
 * area, and the render after it can place the menu through `editMenuGeometry`. Changed labels fold
 * the card back and, like a new selection object, lead to another measurement.
 */
import { useId, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { Edges } from '../../common/geometry.ts'
import { LiquidGlassFade } from '../../glass/fade.tsx'
import { LiquidGlass } from '../../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../../glass/scope.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { cssEasing } from '../../motion/css-easing.ts'
import { springCurve } from '../../motion/curve.ts'
import type { PopupMenuItem } from '../../popups/popup-menu-item.ts'
import { ChromeScope } from '../../shell/chrome-scope.tsx'
import { useUiLocalizations } from '../../shell/ui-localizations.ts'
import { useTheme } from '../../theme/theme.tsx'
import { editMenuGeometry } from './geometry.ts'
import '../../controls/press/press.css'
import '../../shell/insets.css'
import './edit-menu.css'

interface EditMenuProps {
  /**
   * Labels must differ from each other, since they serve as React keys and tell one set of items
   * from the next.
   */
  items: readonly PopupMenuItem[]
  /** The bounds of the selected text in the window. */
  selection: Edges
  isLeaving: boolean
}

/** A bar of actions beside a selection, which unfolds into a card where it has no room for all. It never takes the focus. */
export function EditMenu({ items, selection, isLeaving }: EditMenuProps) {
  const { more } = useUiLocalizations()
  const id = useId()
  const area = useRef<HTMLDivElement>(null)
  // Compared by value, so a new array with the same labels neither folds the card nor counts as a
  // change of labels.
  const labels = items.map(({ label }) => label).join('\n')
  // Holds the labels for which the card was opened, not a flag. After "Select" in the card, the
  // selection offers other actions, the strings differ, and the menu is a bar again.
  const [unfolded, setUnfolded] = useState<string>()
  // Set while rendering, so that React renders again before it shows a card with the new items.
  // The check for undefined keeps this from repeating endlessly.
  if (unfolded !== undefined && unfolded !== labels) setUnfolded(undefined)
  const [room, setRoom] = useState<{ widths: number[]; area: Edges }>()
  // A layout effect, so that the menu gets its place before the browser paints.
  useLayoutEffect(() => {
    const cells = area.current!.querySelectorAll('.ruler > *')
    // Rounded up so that a label isn't cut by a fraction of a pixel: 27.4 becomes 28, and with 32
    // for the space around it the cell is 60 wide.
    const widths = [...cells].map((cell) => Math.ceil(cell.getBoundingClientRect().width) + 32)
    setRoom({ widths, area: area.current!.getBoundingClientRect() })
  }, [labels, selection])
  const glass = useEditMenuGlass()

  const geometry = room && editMenuGeometry(room.widths, selection, room.area)
  const isCard = unfolded !== undefined
  // `takeEditMenuKeys` finds the buttons by this role and moves through them itself, so they stay
  // out of the Tab order.
  const row = { type: 'button', role: 'menuitem', tabIndex: -1, className: 'pressable' } as const
  return (
    <ChromeScope>
      <div ref={area} className="edit-menu-area" aria-hidden="true">
        <div className="ruler">
          {items.map(({ label }) => (
            <span key={label}>{label}</span>
          ))}
        </div>
      </div>
      {geometry && (
        <LiquidGlassFade
          className="edit-menu"
          data-below={geometry.isBelow}
          data-unfolded={isCard}
          inert={isLeaving}
          style={{ ...easings, ...(isCard ? geometry.card : geometry.bar) }}
          // A press must not take the focus and the selection from the text.
          onPointerDown={(event) => event.preventDefault()}
          onMouseDown={(event) => event.preventDefault()}
          onContextMenu={(event) => event.preventDefault()}
        >
          {glass && <LiquidGlass style={glass} radius={isCard ? 24 : 22} shadow="var(--cast)" />}
          <div className="layers">
            <div
              id={`${id}bar`}
              role="menu"
              aria-orientation="horizontal"
              className="bar"
              inert={isCard}
              style={{ width: geometry.bar.width }}
            >
              {items.slice(0, geometry.cells).map(({ label, onTap }, index) => (
                <button
                  key={label}
                  id={`${id}cell${index}`}
                  {...row}
                  style={{ flexBasis: room.widths[index] }}
                  onClick={onTap}
                >
                  <span>{label}</span>
                </button>
              ))}
              {geometry.cells < items.length && (
                <button
                  id={`${id}more`}
                  {...row}
                  className="pressable more"
                  aria-label={more}
                  aria-haspopup="menu"
                  onClick={() => setUnfolded(labels)}
                >
                  <GlyphIcon glyph={Glyphs.chevron} size={18} />
                </button>
              )}
            </div>
            {isCard && (
              <div
                id={`${id}card`}
                role="menu"
                className="list"
                style={{ width: geometry.card.width, height: geometry.card.height }}
              >
                {items.map(({ label, glyph, onTap }, index) => (
                  <button key={label} id={`${id}row${index}`} {...row} onClick={onTap}>
                    {glyph && <GlyphIcon glyph={glyph} size={20} />}
                    <span>{label}</span>
                  </button>
                ))}
              </div>
            )}
          </div>
        </LiquidGlassFade>
      )}
    </ChromeScope>
  )
}

/**
 * Both springs are slightly underdamped, with damping ratios of about 0.85 and 0.87. They don't
 * depend on props, so they are computed once, when the module loads.
 */
const easings = {
  '--opening': cssEasing(springCurve({ mass: 1, stiffness: 522.9, damping: 38.87 }, 0.405)),
  '--unfolding': cssEasing(springCurve({ mass: 1, stiffness: 300, damping: 30 }, 0.45)),
}

function useEditMenuGlass() {
  const glass = useLiquidGlass()
  const { colorScheme } = useTheme()
  // Keeps the same object between renders until the glass or the color scheme changes.
  return useMemo(() => {
    const own =
      colorScheme.brightness === 'dark'
        ? { tint: 0x85454545, toneShift: -0.33, saturation: 1.8, brightness: 1.55 }
        : { tint: 0x85ffffff, toneShift: 0, saturation: 1.97, brightness: 0.98 }
    // `own` comes last, so its values win over those of the regular style. Without glass the
    // result is falsy, and `EditMenu` leaves the layer out.
    return (
      glass && { ...glass.styles.regular(colorScheme), blur: 0, haze: 0.71, hazeBlur: 15.6, ...own }
    )
  }, [glass, colorScheme])
}
