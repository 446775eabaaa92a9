import { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { derive, family } from '../../state/container/provide.ts'
import type { PageLabel } from '../../state/view/navigation.ts'

/** In a wide window, what a tab opens stays in it. */
export const tabNavigatorProvider = family((_label: PageLabel) =>
  derive(() => new BaseNavigator(), { keepAlive: true }),
)
