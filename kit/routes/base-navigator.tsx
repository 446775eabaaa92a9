import type { ReactNode } from 'react'
import { Followers } from '../common/followers.ts'
import { PageBoundary } from '../status/failure-boundary.tsx'
import { CardPage } from './card-page.tsx'
import { Route, type RouteKind } from './route.ts'

/** Renders the content of a route, and gets the function that closes the route with a result. */
export type View<Result = void> = (close: (result: Result) => void) => ReactNode

/** Holds the routes over a first page: further pages, sheets and dialogs. `Navigator` shows them. */
export class BaseNavigator {
  #routes: readonly Route[] = [new Route('page', this, 1, () => {})]
  readonly #followers = new Followers()
  #isMobile = false

  /** The routes from the first page up, including those that are still closing. */
  get routes(): readonly Route[] {
    return this.#routes
  }

  get first(): Route {
    return this.#routes[0]!
  }

  /** The top route that isn't closing. */
  get top(): Route {
    return this.#routes.findLast(({ isLeaving }) => !isLeaving)!
  }

  /** How many steps back lead to the first page in its original state. */
  get depth(): number {
    const staying = this.#routes.filter(({ isLeaving }) => !isLeaving)
    return staying.reduce((steps, { depth }) => steps + depth, staying.length - 1)
  }

  /** How many steps back the navigator handles, including one for the guards of the first page. */
  get stepsBack(): number {
    return this.depth + Math.min(this.first.guards.length, 1)
  }

  /** Whether routes open as on a phone. */
  get isMobile(): boolean {
    return this.#isMobile
  }

  setIsMobile(isMobile: boolean): void {
    this.#isMobile = isMobile
  }

  /** Opens a page. Resolves with its result, or null when the person goes back. */
  push<Result>(view: View<Result>, { allowDragBack = true } = {}): Promise<Result | null> {
    return this.open('page', view, (content) => (
      <CardPage allowDragBack={allowDragBack}>{content}</CardPage>
    ))
  }

  /** Opens a route of any kind. `frame` renders the sheet, dialog or page around the view. */
  open<Result>(
    kind: RouteKind,
    view: View<Result>,
    frame: (content: ReactNode) => ReactNode,
    { recedesBelow = false, isModal = true } = {},
  ): Promise<Result | null> {
    return new Promise((resolve) => {
      const route = new Route(kind, this, 0, resolve as (result: unknown) => void)
      route.recedesBelow = recedesBelow
      route.isModal = isModal
      const content = view((result) => route.close(result))
      route.content = frame(<PageBoundary>{content}</PageBoundary>)
      this.#change([...this.#routes, route])
    })
  }

  /** Takes one step back, if there is one and no guard objects. */
  async goBack(): Promise<void> {
    await this.top.goBack()
  }

  /** Removes a route that has closed. */
  remove(route: Route): void {
    this.#change(this.#routes.filter((shown) => shown !== route))
  }

  /** Closes all routes over the first page, without animation. */
  clear(): void {
    const [first, ...open] = this.#routes
    this.#change([first!])
    for (const route of open) route.close(null)
  }

  /** Calls back after every change, until the function it returns is called. */
  readonly follow = this.#followers.add

  /** Notifies the followers that one of the routes has changed. */
  readonly tellChange = (): void => this.#change([...this.#routes])

  #change(routes: readonly Route[]): void {
    this.#routes = routes
    this.#followers.tell()
  }
}
