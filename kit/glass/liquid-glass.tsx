import type { Ref } from 'react'
import type { LiquidGlassPane, PaneLook } from './drawing/pane.ts'
import type { PresetName } from './drawing/presets.ts'
import type { LiquidGlassStyle } from './drawing/style.ts'
import { useLiquidGlass } from './scope.tsx'

export interface LiquidGlassProps extends Pick<PaneLook, 'radius' | 'shadow' | 'rim'> {
  style: PresetName | LiquidGlassStyle
  /** Whether it lights up under a pointer that presses its parent. */
  glows?: boolean
  /** The pane, to paint what changes in every frame. */
  ref?: Ref<LiquidGlassPane>
}

/**
 * A pane of glass that fills its parent, behind the parent's content; nothing while glass is off. The parent is positioned
 * and isolated, and drops its plain look with `:has(> .glass)`.
 *
 * A pane shows no backdrop from beyond an ancestor with opacity, a filter, a mask or a clip path. To fade it, use
 * `LiquidGlassFade`.
 */
export function LiquidGlass(props: LiquidGlassProps) {
  const glass = useLiquidGlass()
  if (!glass) return null
  const { PaneView, quality, drawing } = glass
  return <PaneView key={quality + drawing} quality={quality} drawing={drawing} {...props} />
}
