import type { ReactNode } from 'react'
import type { BaseNavigator, View } from '../routes/base-navigator.tsx'
import { SheetProvider } from '../shell/sheet-provider.tsx'
import { FormSheet } from './form-sheet.tsx'
import { SideSheet } from './side-sheet.tsx'
import { SnapSheet } from './snap-sheet.tsx'

// Each function returns the result with which the view is closed, or null when the person goes back.

/** Shows something over the page: from below on a phone, and at the side in a wide window. */
export function showSheet<Result>(
  navigator: BaseNavigator,
  view: View<Result>,
): Promise<Result | null> {
  return navigator.open('sheet', view, navigator.isMobile ? bottomSheet : sideSheet(true))
}

/** Shows a form: from below on a phone, and as a card in the middle of a wide window. */
export function showFormSheet<Result>(
  navigator: BaseNavigator,
  view: View<Result>,
): Promise<Result | null> {
  return navigator.open('sheet', view, navigator.isMobile ? bottomSheet : formSheet)
}

/** Shows something without a height of its own, such as a web page, from below in any window. It fills the sheet. */
export function showSnapSheet<Result>(
  navigator: BaseNavigator,
  view: View<Result>,
): Promise<Result | null> {
  return navigator.open('sheet', view, (content) => (
    <SnapSheet fitsContent={false}>{content}</SnapSheet>
  ))
}

interface ExtendProps {
  /** Whether it opens as a page also in a wide window, and not at the side. */
  asPage: boolean
  allowDragBack: boolean
}

/** Shows more of something: as a page on a phone, and at the side in a wide window. */
export function showExtend<Result>(
  navigator: BaseNavigator,
  view: View<Result>,
  { asPage, allowDragBack }: ExtendProps,
): Promise<Result | null> {
  if (!asPage && !navigator.isMobile) {
    return navigator.open('sheet', view, sideSheet(allowDragBack))
  }
  const page: View<Result> = (close) => <SheetProvider type="page">{view(close)}</SheetProvider>
  return navigator.push(page, { allowDragBack })
}

const bottomSheet = (content: ReactNode) => <SnapSheet fitsContent>{content}</SnapSheet>
const formSheet = (content: ReactNode) => <FormSheet>{content}</FormSheet>
const sideSheet = (allowDragBack: boolean) => (content: ReactNode) => (
  <SideSheet allowDragBack={allowDragBack}>{content}</SideSheet>
)
