import type { Json, JsonObject } from '../common/records/json.ts'
import {
  boolean,
  integer,
  listOf,
  number,
  oneOf,
  string,
  type ValueOf,
} from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'
import { salvaging } from '../common/records/salvage.ts'

export const ThemeMode = oneOf(['system', 'light', 'dark'])
export type ThemeMode = ValueOf<typeof ThemeMode>

/** How the colour scheme is derived from its seed. */
export const ColorStyle = oneOf(['vivid', 'tinted', 'soft', 'monochrome'])
export type ColorStyle = ValueOf<typeof ColorStyle>

export const LiquidGlassMode = oneOf(['none', 'standard', 'ultra'])
export type LiquidGlassMode = ValueOf<typeof LiquidGlassMode>

/** The scale factor of the app's text. */
export const TextScale = record({
  enable: boolean.or(false),
  scale: number.or(1),
})
export interface TextScale extends ValueOf<typeof TextScale> {}

/** Colours are 32-bit ARGB numbers. */
const primaryColors = [
  0xfff47735, 0xff007aff, 0xffcb30e0, 0xffff2d55, 0xffff383c, 0xffff8d28, 0xffffcc00, 0xff34c759,
  0xff8e8e93,
]

/** How the app looks. */
export const ThemeProps = salvaging(
  'theme settings',
  record(
    {
      /** The seed of the colour scheme; null follows the colour of the system. */
      primaryColor: integer.orNull,
      primaryColors: listOf(integer).or(primaryColors),
      themeMode: ThemeMode.or('system'),
      colorStyle: ColorStyle.or('vivid'),
      /** Dark surfaces in pure black. */
      pureBlack: boolean.or(false),
      sidebarBlur: boolean.or(false),
      liquidGlass: LiquidGlassMode.or('none'),
      textScale: TextScale.or(TextScale.defaults),
      fontFamily: string.orNull,
    },
    { names: { fontFamily: 'systemFontFamily' }, upgrade: upgradeTheme },
  ),
)
export interface ThemeProps extends ValueOf<typeof ThemeProps> {}

/** The default theme. */
export const documentTheme: ThemeProps = {
  ...ThemeProps.defaults,
  primaryColor: primaryColors[0] ?? null,
}

function upgradeTheme(json: JsonObject): JsonObject {
  const { schemeVariant, liquidGlass = null } = json
  return {
    colorStyle: formerStyles.get(schemeVariant) ?? null,
    ...json,
    liquidGlass:
      typeof liquidGlass === 'boolean' ? (liquidGlass ? 'standard' : 'none') : liquidGlass,
  }
}

const formerStyles = new Map<Json | undefined, ColorStyle>([
  ['monochrome', 'monochrome'],
  ['tonalSpot', 'soft'],
  ['neutral', 'soft'],
])
