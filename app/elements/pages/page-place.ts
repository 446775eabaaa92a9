import { useRoute } from '../../../kit/routes/route-context.ts'
import { useIsInCompactSheet, useSheetType } from '../../../kit/shell/sheet-provider.tsx'
import { useIsMobileView } from '../../../kit/shell/view-scope.ts'

/** Where the page around is shown, as far as its frame depends on it. */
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
