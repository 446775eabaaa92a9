import {
  Component,
  type ComponentType,
  createContext,
  type ReactNode,
  use,
  useLayoutEffect,
} from 'react'
import { useRoute } from '../routes/route-context.ts'

export interface FailureViewProps {
  onRetry: () => void
  /** Whether the person has tried again, and goes on from there. */
  autoFocus?: boolean
}

type FailureView = ComponentType<FailureViewProps>

interface FailureBoundaryProps {
  /** Stands in place of what could not be drawn. Without one, nothing does. */
  view?: FailureView
  children: ReactNode
}

/** An error while something inside is drawn, or in its effects, costs only what is inside. React reports it to its root. */
export class FailureBoundary extends Component<FailureBoundaryProps> {
  override readonly state = { hasFailed: false, wasRetried: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  readonly #retry = () => this.setState({ hasFailed: false, wasRetried: true })

  override render() {
    const { view: View, children } = this.props
    if (!this.state.hasFailed) return children
    return View && <View onRetry={this.#retry} autoFocus={this.state.wasRetried} />
  }
}

/** What stands in place of a page, a sheet or a dialog. The app brings it, as it knows the texts and the way back. */
export const PageFailureScope = createContext<FailureView | undefined>(undefined)

/** Holds what a navigator shows. */
export function PageBoundary({ children }: { children: ReactNode }) {
  const view = use(PageFailureScope)
  const { kind } = useRoute().route
  return <FailureBoundary view={kind === 'popup' ? ClosedRoute : view}>{children}</FailureBoundary>
}

/** For a menu, and for what fails together with its frame. */
export function ClosedRoute() {
  const { route } = useRoute()
  useLayoutEffect(() => {
    route.close(null)
    route.navigator.remove(route)
  }, [route])
  return null
}
