import { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { derive, family } from '../../state/container/provide.ts'
import type { PageLabel } from '../../state/view/navigation.ts'

/** The navigator of each tab. In a wide window, pages that a tab opens stay within it. */
export const tabNavigatorProvider = family((_label: PageLabel) =>
  derive(() => new BaseNavigator(), { keepAlive: true }),
)
