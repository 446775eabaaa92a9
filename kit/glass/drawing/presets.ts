/*
 * Turns a colour scheme into the numbers of each kind of glass, with separate values for dark and
 * light. The styles start from `clear`, directly or through another preset, so a field that isn't
 * named keeps its value from there and no style is incomplete. A change to `regular` also reaches
 * `tinted` and `banner`, one to `pill` reaches `banner`, and one to `menu` reaches `alert`.
 */
import { shiftTone, withOpacity } from '../../color/adjust-color.ts'
import type { ColorScheme } from '../../color/color-scheme.ts'
import type { Color } from '../../color/color-utils.ts'
import { clear, type LiquidGlassRim, type LiquidGlassStyle } from './style.ts'

export const presets = { regular, tinted, pill, banner, menu, alert, lens, lensContent }

export type PresetName = keyof typeof presets

/** The glass of a bar's buttons. */
function regular(scheme: ColorScheme): LiquidGlassStyle {
  const shared = { ...clear, blur: 2.5, refraction: 60, edgeLight: 0.28, edgeWidth: 1.2 }
  return isDark(scheme)
    ? { ...shared, tint: darkTint(scheme, 0.62), toneShift: -0.4, saturation: 2.84, shade: 0.375 }
    : { ...shared, tint: 0x8afdfdfd, toneShift: 0.4, saturation: 2.08, shade: 0.5 }
}

/** The glass of a selected or filled button. */
function tinted(scheme: ColorScheme, color: Color = scheme.primary): LiquidGlassStyle {
  const edge = isDark(scheme) ? { edgeLight: 0.14, shade: 0.365 } : { edgeLight: 0.2, shade: 0.42 }
  const tint = withOpacity(color, 0.82)
  // Later entries win, so blur, refraction and edge width are what remains of `regular`.
  return { ...regular(scheme), ...edge, tint, toneShift: 0, saturation: 1.2 }
}

/** The glass of bars that float over a page. */
function pill(scheme: ColorScheme): LiquidGlassStyle {
  // With no blur of its own, the refracting filter mixes 0.72 of a 15.6 pixel blur with 0.28 of a
  // 2 pixel one, the least that `blurs` uses under a haze. Once cheapened, only the 15.6 pixel
  // blur remains.
  const shared = { ...clear, haze: 0.72, hazeBlur: 15.6, refraction: 60 }
  return isDark(scheme)
    ? {
        ...shared,
        tint: darkTint(scheme, 0.48),
        toneShift: -0.4,
        saturation: 1.925,
        edgeLight: 0.35,
      }
    : { ...shared, tint: 0x93f4f4f4, toneShift: 0.4, saturation: 2.1, edgeLight: 0.6, shade: 0.35 }
}

function banner(scheme: ColorScheme, color?: Color): LiquidGlassStyle {
  const { edgeLight, edgeWidth, shade } = regular(scheme)
  const neutral = isDark(scheme) ? darkTint(scheme, 0.42, 18) : 0x86f9f9f9
  // Compared with undefined, because 0 is a colour too.
  const tint = color === undefined ? neutral : withOpacity(color, 0.8)
  return { ...pill(scheme), tint, toneShift: 0, edgeLight, edgeWidth, shade }
}

function menu(scheme: ColorScheme): LiquidGlassStyle {
  const shared = { ...clear, blur: 12, refraction: 60 }
  // In dark, the tone shift dims the raised brightness again: 1.8 × (1 − 0.53 / 2) is about 1.32.
  return isDark(scheme)
    ? {
        ...shared,
        tint: darkTint(scheme, 0.63),
        toneShift: -0.53,
        saturation: 1.75,
        brightness: 1.8,
      }
    : { ...shared, tint: withOpacity(scheme.surfaceBright, 0.55), saturation: 2, brightness: 1.1 }
}

function alert(scheme: ColorScheme): LiquidGlassStyle {
  return { ...menu(scheme), blur: 16 }
}

/** For the thumb of a switch and the lens of the dock while they are pressed. */
function lens(scheme: ColorScheme): LiquidGlassStyle {
  const light = isDark(scheme) ? { brightness: 1.33, edgeLight: 0.3 } : { edgeLight: 0.6 }
  // Refraction below 0 shows what lies outside the pane, so a lens that isn't cheapened gets a
  // margin of 7 pixels, its spread rounded up.
  const bend = { refraction: -4.3, bezel: 5.5, fringe: 0.045, spread: 6.5 }
  return { ...clear, ...light, ...bend, edgeWidth: 1.1, shade: 0.42 }
}

/** The glass that refracts what lies below a lens. */
function lensContent(scheme: ColorScheme): LiquidGlassStyle {
  // Only the dark lens sets a brightness; the light one has 1, from `clear`.
  const { brightness } = lens(scheme)
  return { ...clear, refraction: 14, bezel: 11.2, brightness, spread: 3.6 }
}

export function menuRim(scheme: ColorScheme): LiquidGlassRim {
  return isDark(scheme)
    ? { lineEdge: 0.27, lineCorner: 0.1, lineMiddle: 0.02, shine: 0.22 }
    : { lineEdge: 0.25, lineCorner: 0.15, lineMiddle: 0.09, shine: 0.16 }
}

/** The menu's `box-shadow`. */
export function menuShadows(factor = 1): string {
  // The factor scales both opacities: 0.5 gives 0.059 in light and 0.0885 in dark.
  const color = (opacity: number) => `rgb(from var(--shadow) r g b / ${opacity * factor})`
  return `0 8px 34.5px light-dark(${color(0.118)}, ${color(0.177)})`
}

function isDark({ brightness }: ColorScheme): boolean {
  return brightness === 'dark'
}

function darkTint({ surfaceContainer }: ColorScheme, opacity: number, tones = 7): Color {
  return withOpacity(shiftTone(surfaceContainer, tones), opacity)
}
