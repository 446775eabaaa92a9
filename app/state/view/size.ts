import { derive, hold } from '../container/provide.ts'

/** The size of the window. */
export const viewSizeProvider = hold({ width: 0, height: 0 })
export const viewWidthProvider = derive(({ watch }) => watch(viewSizeProvider).width)

/** The layout for the window's width. */
export type ViewMode = 'mobile' | 'laptop' | 'desktop'

export const viewModeProvider = derive(({ watch }): ViewMode => {
  const width = watch(viewWidthProvider)
  return width <= 600 ? 'mobile' : width <= 840 ? 'laptop' : 'desktop'
})
export const isMobileViewProvider = derive(({ watch }) => watch(viewModeProvider) === 'mobile')

/** Whether the simple pages use all of the width instead of the one column of a phone. */
export const platformOnlyProvider = derive(({ watch }) => !watch(isMobileViewProvider))

/** The width of the bar at the side. */
export const sideWidthProvider = hold(0)

/** The distance of banners from the top of the window. */
export const overlayTopOffsetProvider = hold(0)

/** The opacity of the window's chrome over the blurred desktop; null where the window is opaque. */
export const windowBlurProvider = hold<number | null>(null)
