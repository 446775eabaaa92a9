/*
 * Previews the colour schemes in miniature, and exports the seeds and styles that the gallery also
 * offers as choices. Each preview builds a theme from its own brightness, seed and style and wraps
 * itself in it, so the choices made for the gallery don't alter its scheme.
 */
import { cssColor } from '../../color/adjust-color.ts'
import { type Brightness, type ColorStyle, seededColorScheme } from '../../color/color-scheme.ts'
import type { Color } from '../../color/color-utils.ts'
import { Theme } from '../../theme/theme.tsx'
import { themeData } from '../../theme/theme-data.ts'
import './schemes.css'

/**
 * Seeds serve as React keys, so they must be distinct. Each one adds eight previews: four styles,
 * light and dark. The eight seeds here make 64 themes for each render of the section.
 */
export const seeds: readonly Color[] = [
  0xfff47735, 0xffd6336c, 0xff8e44c9, 0xff6750a4, 0xff2f6fed, 0xff00897b, 0xff7a9a01, 0xff5c6670,
]

export const colorStyles: readonly ColorStyle[] = ['vivid', 'tinted', 'soft', 'monochrome']

/** Every style of every seed, light above dark. */
export function Schemes() {
  return colorStyles.map((style) => (
    <div key={style} className="schemes">
      <h3>{style}</h3>
      {seeds.map((seed) => (
        <figure key={seed} aria-label={`${style} ${cssColor(seed)}`}>
          <Preview brightness="light" seed={seed} style={style} />
          <Preview brightness="dark" seed={seed} style={style} />
        </figure>
      ))}
    </div>
  ))
}

interface PreviewProps {
  brightness: Brightness
  seed: Color
  style: ColorStyle
}

/** A screen in small: a card with two lines of text, a button and three badges. */
function Preview({ brightness, seed, style }: PreviewProps) {
  return (
    <Theme data={themeData(seededColorScheme(brightness, seed, style))}>
      <div className="preview">
        <div>
          <i />
          <i />
          <b />
          <span>
            <u />
            <u />
            <u />
          </span>
        </div>
      </div>
    </Theme>
  )
}
