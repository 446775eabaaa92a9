import { createContext, type ReactNode, use } from 'react'
import './insets.css'
import './sheet-provider.css'

/** How content is shown: as a page of its own, from the bottom, from the side, or as a card in the middle. */
export type SheetType = 'page' | 'bottomSheet' | 'sideSheet' | 'formSheet'

const SheetTypeContext = createContext<SheetType | undefined>(undefined)

/** Tells the content of a sheet how it is shown. No bar of the page below covers it. */
export function SheetProvider({ type, children }: { type: SheetType; children: ReactNode }) {
  return (
    <SheetTypeContext value={type}>
      <div className="sheet-provider insets" data-type={type}>
        {children}
      </div>
    </SheetTypeContext>
  )
}

/** Undefined outside of sheets. */
export function useSheetType(): SheetType | undefined {
  return use(SheetTypeContext)
}

/** Whether the content lies in one of the sheets that have a low tool bar in place of an app bar. */
export function useIsInCompactSheet(): boolean {
  const type = useSheetType()
  return type === 'bottomSheet' || type === 'formSheet'
}
