import {
  Component,
  type ComponentType,
  createContext,
  type ReactNode,
  use,
  useLayoutEffect,
} from 'react'
import { flushSync } from 'react-dom'
import { useRoute } from '../routes/route-context.ts'

export interface FailureViewProps {
  onRetry: () => void
  /** True after a failed retry, so that the focus isn't lost. */
  autoFocus?: boolean
}

type FailureView = ComponentType<FailureViewProps>

interface FailureBoundaryProps {
  /** Replaces what could not be rendered. Without one, nothing is shown. */
  view?: FailureView
  children: ReactNode
}

/** Limits an error in rendering or in an effect to the components inside. React reports it to its root. */
export class FailureBoundary extends Component<FailureBoundaryProps> {
  override readonly state = { hasFailed: false, wasRetried: false }

  static getDerivedStateFromError() {
    return { hasFailed: true }
  }

  readonly #retry = () => {
    flushSync(() => this.setState({ hasFailed: false, wasRetried: true }))
    // A later failure must not take the focus from wherever it is by then.
    this.setState({ wasRetried: false })
  }

  override render() {
    const { view: View, children } = this.props
    if (!this.state.hasFailed) return children
    return View && <View onRetry={this.#retry} autoFocus={this.state.wasRetried} />
  }
}

/** The view in place of a page, sheet or dialog that failed. The app provides it, with its texts and a Back button. */
export const PageFailureScope = createContext<FailureView | undefined>(undefined)

/** The failure boundary around the content of a route. */
export function PageBoundary({ children }: { children: ReactNode }) {
  const view = use(PageFailureScope)
  const { kind } = useRoute().route
  return <FailureBoundary view={kind === 'popup' ? ClosedRoute : view}>{children}</FailureBoundary>
}

/** Closes the route that has failed: a menu, or one whose frame has failed too. */
export function ClosedRoute() {
  const { route } = useRoute()
  useLayoutEffect(() => {
    route.close(null)
    route.navigator.remove(route)
  }, [route])
  return null
}
