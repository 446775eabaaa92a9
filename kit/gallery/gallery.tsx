/*
 * Mounts the gallery into the element with the id `root`. The choices in the form at the top are
 * the state of one component, which derives a colour scheme and a theme from them and hands these
 * to the app around all sections, so that one choice reaches every sample at once. The sections
 * come from a table: its order is the order on the page, and its keys serve as headings, as ids
 * and as the targets of the links.
 */
import { type ReactNode, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { cssColor } from '../color/adjust-color.ts'
import { type Brightness, type ColorStyle, seededColorScheme } from '../color/color-scheme.ts'
import { elevated } from '../color/dark-surfaces.ts'
import { LumiraApp } from '../shell/lumira-app.tsx'
import { type TargetPlatform, targetPlatform } from '../theme/platform.ts'
import { themeData } from '../theme/theme-data.ts'
import { ColorRoles } from './looks/color-roles.tsx'
import { Corners } from './looks/corners.tsx'
import { Curves } from './looks/curves.tsx'
import { Glass } from './looks/glass.tsx'
import { GlyphGallery } from './looks/glyphs.tsx'
import { Goo } from './looks/goo.tsx'
import { colorStyles, Schemes, seeds } from './looks/schemes.tsx'
import { Shapes } from './looks/shapes.tsx'
import { Springs } from './looks/springs.tsx'
import { Surfaces } from './looks/surfaces.tsx'
import { TextStyles } from './looks/text-styles.tsx'
import { Banners, banners } from './pieces/banners.tsx'
import { Buttons } from './pieces/buttons.tsx'
import { Cards } from './pieces/cards.tsx'
import { EmptyStates } from './pieces/empty-states.tsx'
import { Indicators } from './pieces/indicators.tsx'
import { Lists } from './pieces/lists.tsx'
import { LongList } from './pieces/long-list.tsx'
import { Menus } from './pieces/menus.tsx'
import { Pages } from './pieces/pages.tsx'
import { Routes } from './pieces/routes.tsx'
import { Sidebars } from './pieces/sidebars.tsx'
import { TextFields } from './pieces/text-fields.tsx'
import { Toggles } from './pieces/toggles.tsx'
import { texts } from './texts.ts'
import { useIsNarrow } from './use-is-narrow.ts'
import './gallery.css'

/** The sections of the gallery, each from a file of its own. */
const sections: Record<string, () => ReactNode> = {
  Colours: ColorRoles,
  Schemes,
  Text: TextStyles,
  Surfaces,
  Corners,
  Glyphs: GlyphGallery,
  Curves,
  Springs,
  Shapes,
  Buttons,
  Toggles,
  Cards,
  Goo,
  Glass,
  Fields: TextFields,
  Indicators,
  Banners,
  Pages,
  'Empty states': EmptyStates,
  Lists,
  'Long list': LongList,
  Sidebars,
  Routes,
  Menus,
}

function Gallery() {
  // The first seed is the one chosen at the start, so the list of seeds must not be empty.
  const [seed, setSeed] = useState(seeds[0]!)
  const [style, setStyle] = useState<ColorStyle>('vivid')
  // The system's preference only decides the first value. `useState` ignores its argument in later
  // renders, so a change of the system's setting doesn't override what was chosen here. The same
  // holds for the platform below.
  const [brightness, setBrightness] = useState<Brightness>(
    matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light',
  )
  const [platform, setPlatform] = useState<TargetPlatform>(targetPlatform())
  const [direction, setDirection] = useState('ltr')
  // `frost` is a choice of this page and not a quality: it is handed on as the quality `ultra`
  // with the drawing `frost`. `standard` and `ultra` go on under their own names with the drawing
  // `refraction`, and `none` becomes an undefined quality.
  const [glass, setGlass] = useState<'none' | 'standard' | 'ultra' | 'frost'>('none')
  // Both schemes of the theme are derived from this one value in the same render, so the elevated
  // one can't lag behind after a new seed, style or brightness.
  const colorScheme = seededColorScheme(brightness, seed, style)
  const theme = themeData(colorScheme, { platform, elevatedColorScheme: elevated(colorScheme) })
  // The markup calls the hook `useIsNarrow`, so no early return may be placed before it: React
  // needs the same hooks in the same order in each render.
  return (
    <LumiraApp
      theme={theme}
      isMobile={useIsNarrow()}
      texts={texts}
      banners={banners}
      glassQuality={glass === 'none' ? undefined : glass === 'frost' ? 'ultra' : glass}
      glassDrawing={glass === 'frost' ? 'frost' : 'refraction'}
    >
      <div className="surface gallery" dir={direction}>
        <header>
          <h1>Gallery</h1>
          <nav>
            {Object.keys(sections).map((title) => (
              <a key={title} href={`#${title}`}>
                {title}
              </a>
            ))}
          </nav>
        </header>
        <form className="surface">
          <Choice name="seed" options={seeds} chosen={seed} onChoose={setSeed}>
            {(color) => (
              <span
                role="img"
                aria-label={cssColor(color)}
                style={{ background: cssColor(color) }}
              />
            )}
          </Choice>
          <Choice name="style" options={colorStyles} chosen={style} onChoose={setStyle} />
          <Choice
            name="brightness"
            options={['light', 'dark']}
            chosen={brightness}
            onChoose={setBrightness}
          />
          <Choice
            name="platform"
            options={['linux', 'android']}
            chosen={platform}
            onChoose={setPlatform}
          />
          <Choice
            name="direction"
            options={['ltr', 'rtl']}
            chosen={direction}
            onChoose={setDirection}
          />
          <Choice
            name="glass"
            options={['none', 'standard', 'ultra', 'frost']}
            chosen={glass}
            onChoose={setGlass}
          />
        </form>
        {Object.entries(sections).map(([title, Section]) => (
          <section key={title} id={title}>
            <h2>{title}</h2>
            <Section />
          </section>
        ))}
      </div>
    </LumiraApp>
  )
}

interface ChoiceProps<Option> {
  name: string
  options: readonly Option[]
  chosen: Option
  /**
   * The state setters are passed here directly. That works because an option is a string or a
   * number; React would call a function as an updater instead of storing it.
   */
  onChoose: (option: Option) => void
  /** Renders an option that can't be shown as text. */
  children?: (option: Option) => ReactNode
}

/**
 * A controlled group of radio buttons: what is checked follows from `chosen` alone, compared by
 * `===`. The browser groups the inputs by `name` within their form, so each choice in a form needs
 * a name of its own, or checking one would uncheck another's. Options are also the keys of the
 * list and must be distinct. An option is shown as plain text when there is no `children`
 * function, or when it returns null or undefined.
 */
function Choice<Option extends string | number>(props: ChoiceProps<Option>) {
  const { name, options, chosen, onChoose, children } = props
  return (
    <fieldset aria-label={name}>
      {options.map((option) => (
        <label key={option}>
          <input
            type="radio"
            name={name}
            checked={option === chosen}
            onChange={() => onChoose(option)}
          />
          {children?.(option) ?? option}
        </label>
      ))}
    </fieldset>
  )
}

// The cast hides a null from the compiler, so the HTML page has to contain this element before the
// script runs; `createRoot` throws without it.
createRoot(document.getElementById('root') as HTMLElement).render(<Gallery />)
