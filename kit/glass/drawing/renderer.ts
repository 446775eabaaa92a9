// Everything that draws glass, loaded when glass is turned on. Only `scope.tsx` imports it.
import { menuRim, menuShadows, presets } from './presets.ts'
import { lerp, scale, scaleRim } from './style.ts'

export { bestDrawing } from './best-drawing.ts'
export { paintGoo } from './goo.ts'
export { PaneView } from './pane-view.tsx'

export const styles = { ...presets, lerp, scale, scaleRim, menuRim, menuShadows }
