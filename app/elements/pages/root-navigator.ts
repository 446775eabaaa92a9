import { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { derive } from '../../state/container/provide.ts'

/** Shows pages, sheets and dialogs over the whole app. */
export const rootNavigatorProvider = derive(() => new BaseNavigator(), { keepAlive: true })
