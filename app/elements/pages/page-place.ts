import { useRoute } from '../../../kit/routes/route-context.ts'
import { useIsInCompactSheet, useSheetType } from '../../../kit/shell/sheet-provider.tsx'
import { useIsMobileView } from '../../../kit/shell/view-scope.ts'

/** Returns whether the page is in a sheet, or pushed over another page. Its frame depends on that. */
export function usePagePlace() {
  const { route } = useRoute()
  const type = useSheetType() ?? 'page'
  const isMobile = useIsMobileView()
  const isInSheet = type !== 'page'
  const isPushed = !isInSheet && route.navigator.routes[0] !== route
  return {
    isInSheet,
    isInCompactSheet: useIsInCompactSheet(),
    isInFormSheet: type === 'formSheet',
    isPushed,
    isPushedOnPhone: isPushed && isMobile,
  }
}
