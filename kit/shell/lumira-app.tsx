/*
 * Wraps an app's content in the scopes for view size, texts, theme and glass, and puts the shared
 * layers for scrollbar, text menu, announcements and banners beside it. What can't be expressed as
 * a context is set up by effects, among them the text size and color scheme on the document's root
 * element. The theme passes through a cross-fade first, and the colors, the platform and the
 * `Theme` below are taken from its result rather than from the prop.
 */
import { type ReactNode, type RefCallback, useLayoutEffect } from 'react'
import { BannerHost } from '../banners/banner-host.tsx'
import type { BannerQueue } from '../banners/banner-queue.ts'
import { cssColor } from '../color/adjust-color.ts'
import { usePressFeedback } from '../controls/press/press-feedback.ts'
import { useRemoteFocus } from '../focus/use-remote-focus.ts'
import { dropStrayPresses } from '../gestures/stray-presses.ts'
import { type GlassDrawing, type LiquidGlassQuality, LiquidGlassScope } from '../glass/scope.tsx'
import { TextMenuHost } from '../input/text-menu/host.tsx'
import { dragWithMouse } from '../scroll/drag-with-mouse.ts'
import { Scrollbar } from '../scroll/scrollbar.tsx'
import { LiveRegion } from '../status/live-region.tsx'
import { useThemeCrossFade } from '../theme/cross-fade.ts'
import { Theme } from '../theme/theme.tsx'
import type { ThemeData } from '../theme/theme-data.ts'
import { type UiLocalizations, UiLocalizationsScope } from './ui-localizations.ts'
import { ViewScope } from './view-scope.ts'
import './insets.css'
import './lumira-app.css'

interface LumiraAppProps {
  theme: ThemeData
  isMobile: boolean
  texts: UiLocalizations
  banners: BannerQueue
  bannerTopOffset?: number
  /** Replaces the system's text size if the person has chosen another one. */
  textScaleFactor?: number
  /**
   * Both bounds are factors of 16 pixels, and they also limit the system's text size when
   * `textScaleFactor` is undefined.
   */
  minTextScaleFactor?: number
  maxTextScaleFactor?: number
  /** Whether the app is used by remote control only. */
  remoteFocus?: boolean
  /** Whether an on-screen keyboard floats over the window at present. */
  keyboardFloating?: boolean
  /** Undefined switches glass off: surfaces are plain. */
  glassQuality?: LiquidGlassQuality
  /** By default, the best method that the browser draws quickly. */
  glassDrawing?: GlassDrawing
  children: ReactNode
}

/** The root of an app built with the kit. It provides the contexts that the kit's components need. */
export function LumiraApp(props: LumiraAppProps) {
  const { isMobile, texts, banners, bannerTopOffset, remoteFocus = false, children } = props
  // The defaults leave the text size unbounded at either end.
  const { textScaleFactor, minTextScaleFactor = 0, maxTextScaleFactor = Infinity } = props
  const theme = useThemeCrossFade(props.theme)
  const { brightness, surface, surfaceContainer } = theme.colorScheme
  const pageColor = cssColor(brightness === 'dark' ? surface : surfaceContainer)

  // Passed as the effect itself, so that what it returns serves as the cleanup. The empty list
  // keeps it from running again on later renders.
  useLayoutEffect(dropStrayPresses, [])
  useRemoteFocus(remoteFocus, props.keyboardFloating ?? false)
  usePressFeedback(theme.platform)
  // The root element lies outside what React renders here, so its style is set by hand, and before
  // the browser paints, so that text doesn't jump from one size to another.
  useLayoutEffect(() => {
    const { style } = document.documentElement
    // 100% on the root element is the text size set in the browser, while a size in pixels takes
    // its place.
    const wanted = textScaleFactor === undefined ? '100%' : `${textScaleFactor * 16}px`
    // The product is left to CSS because a factor may be Infinity: `calc(Infinity * 16px)` is
    // valid there, but `Infinitypx` would void the whole declaration.
    const bound = (factor: number) => `calc(${factor} * 16px)`
    style.fontSize = `clamp(${bound(minTextScaleFactor)}, ${wanted}, ${bound(maxTextScaleFactor)})`
    // Lets the browser draw its own parts, such as form controls, to match the theme.
    style.colorScheme = brightness
    return () => {
      style.fontSize = ''
      style.colorScheme = ''
    }
  }, [textScaleFactor, minTextScaleFactor, maxTextScaleFactor, brightness])

  return (
    <ViewScope value={isMobile ? 'mobile' : 'wide'}>
      <UiLocalizationsScope value={texts}>
        <Theme data={theme}>
          <meta name="theme-color" content={pageColor} />
          <LiquidGlassScope quality={props.glassQuality} drawing={props.glassDrawing}>
            <div ref={letMouseDrag} className="surface lumira-app">
              {children}
            </div>
            <Scrollbar />
            <TextMenuHost banners={banners} />
            <LiveRegion />
            <BannerHost banners={banners} topOffset={bannerTopOffset} />
          </LiquidGlassScope>
        </Theme>
      </UiLocalizationsScope>
    </ViewScope>
  )
}

/**
 * Kept outside the component so that its identity is stable, since React detaches and attaches a
 * ref again when it gets a new function. The `!` holds as long as `dragWithMouse` returns a
 * cleanup, which React then calls instead of passing null.
 */
const letMouseDrag: RefCallback<HTMLElement> = (app) => dragWithMouse(app!)
