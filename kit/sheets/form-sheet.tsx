import type { ReactNode } from 'react'
import { FloatingFrame } from '../dialogs/floating-frame.tsx'
import { SheetProvider } from '../shell/sheet-provider.tsx'
import { ElevatedSurfaceTheme } from '../theme/theme.tsx'
import './form-sheet.css'

/** Holds a form in the middle of the window, as a card. */
export function FormSheet({ children }: { children: ReactNode }) {
  return (
    <FloatingFrame role="dialog">
      <ElevatedSurfaceTheme>
        <div className="surface form-sheet">
          <SheetProvider type="formSheet">{children}</SheetProvider>
        </div>
      </ElevatedSurfaceTheme>
    </FloatingFrame>
  )
}
