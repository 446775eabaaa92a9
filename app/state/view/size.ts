import { derive, hold } from '../container/provide.ts'

/** The size of the window. */
export const viewSizeProvider = hold({ width: 0, height: 0 })
export const viewWidthProvider = derive(({ watch }) => watch(viewSizeProvider).width)

/** How much room the window gives. */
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

/** How far banners stay below the top. */
export const overlayTopOffsetProvider = hold(0)

/** How much of the chrome's colour covers what is blurred behind the window; null where nothing shines through. */
export const windowBlurProvider = hold<number | null>(null)
