/*
 * Draws a panel as a dialog over a scrim, with the route's presence as the one number behind its
 * movement. One hook plays that number to 1 or 0 when the route comes or goes, another turns it
 * into the panel's slide, and a third lets a drag back act on the route if the caller allows it.
 */
import type { ReactNode } from 'react'
import { curves } from '../motion/curve.ts'
import { CurveSimulation } from '../motion/curve-simulation.ts'
import { useDragBack } from '../routes/drag-back.ts'
import { useRoute } from '../routes/route-context.ts'
import { Scrim } from '../routes/scrim.tsx'
import { useComingAndGoing } from '../routes/use-coming-and-going.ts'
import { slidingIn, usePresenceStyles } from '../routes/use-presence-styles.ts'
import { SheetProvider } from '../shell/sheet-provider.tsx'
import { useUiLocalizations } from '../shell/ui-localizations.ts'
import { ElevatedSurfaceTheme } from '../theme/theme.tsx'
import './side-sheet.css'

interface SideSheetProps {
  allowDragBack: boolean
  children: ReactNode
}

/** Holds something beside the page, over the whole height of the window. It comes from the side and can be drawn back. */
export function SideSheet({ allowDragBack, children }: SideSheetProps) {
  const { route, panel } = useRoute()
  const { presence, titleId } = route
  // Only a fallback name: aria-labelledby wins as long as an element with titleId exists, such as
  // an app bar's title.
  const { dialog } = useUiLocalizations()

  // Both start from the current presence, so a sheet closed while still arriving turns round
  // without a jump.
  useComingAndGoing((end) =>
    end === 1
      ? new CurveSimulation(arrive, 300, presence.value, 1)
      : new CurveSimulation(leave, 200, presence.value, 0),
  )

  usePresenceStyles(panel, slidingIn)

  useDragBack(allowDragBack)

  return (
    <>
      <Scrim />
      <ElevatedSurfaceTheme>
        <div
          ref={panel}
          className="surface side-sheet"
          role="dialog"
          tabIndex={-1}
          aria-labelledby={titleId}
          aria-label={dialog}
        >
          <SheetProvider type="sideSheet">{children}</SheetProvider>
        </div>
      </ElevatedSurfaceTheme>
    </>
  )
}

const arrive = curves.standardDecelerate
/**
 * The arriving curve turned round in time and value: if arrive(0.25) is 0.7, leave(0.75) is 0.3.
 */
const leave = (progress: number) => 1 - arrive(1 - progress)
