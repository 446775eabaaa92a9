import type { ReactNode } from 'react'
import { Followers } from '../common/followers.ts'
import { PageBoundary } from '../status/failure-boundary.tsx'
import { CardPage } from './card-page.tsx'
import { Route, type RouteKind } from './route.ts'

/** Draws what is open, and is given the way to close it with a result. */
export type View<Result = void> = (close: (result: Result) => void) => ReactNode

/** What is open over a first page: further pages, sheets and dialogs. `Navigator` shows it. */
export class BaseNavigator {
  #routes: readonly Route[] = [new Route('page', this, 1, () => {})]
  readonly #followers = new Followers()
  #isMobile = false

  /** From the first page up. Those on their way out are still among them. */
  get routes(): readonly Route[] {
    return this.#routes
  }

  get first(): Route {
    return this.#routes[0]!
  }

  /** The one in use. */
  get top(): Route {
    return this.#routes.findLast(({ isLeaving }) => !isLeaving)!
  }

  /** How many steps lead back to the first page as it was at first. */
  get depth(): number {
    const staying = this.#routes.filter(({ isLeaving }) => !isLeaving)
    return staying.reduce((steps, { depth }) => steps + depth, staying.length - 1)
  }

  /** How often in a row it has use for the way back: a guard of the first page wants to hear of it too. */
  get stepsBack(): number {
    return this.depth + Math.min(this.first.guards.length, 1)
  }

  /** Whether what it opens comes as on a phone. */
  get isMobile(): boolean {
    return this.#isMobile
  }

  setIsMobile(isMobile: boolean): void {
    this.#isMobile = isMobile
  }

  /** Opens a page. Gives what it is closed with, or null when the person goes back. */
  push<Result>(view: View<Result>, { allowDragBack = true } = {}): Promise<Result | null> {
    return this.open('page', view, (content) => (
      <CardPage allowDragBack={allowDragBack}>{content}</CardPage>
    ))
  }

  /** The same for anything, with what `frame` draws around the view. */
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

  /** Takes one step back, if there is one and nothing objects. */
  async goBack(): Promise<void> {
    await this.top.goBack()
  }

  /** Ends the showing of what has left. */
  remove(route: Route): void {
    this.#change(this.#routes.filter((shown) => shown !== route))
  }

  /** Closes all over the first page at once. */
  clear(): void {
    const [first, ...open] = this.#routes
    this.#change([first!])
    for (const route of open) route.close(null)
  }

  /** Tells of every change, until the function it returns is called. */
  readonly follow = this.#followers.add

  /** Tells that one of its routes has changed. */
  readonly tellChange = (): void => this.#change([...this.#routes])

  #change(routes: readonly Route[]): void {
    this.#routes = routes
    this.#followers.tell()
  }
}
