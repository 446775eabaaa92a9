import { type ComponentType, useEffect, useState } from 'react'
import { useArrivalHold } from '../../../kit/routes/use-arrival-hold.ts'
import { logFailure } from '../../common/log/log.ts'
import { PageFailure } from './load-failure.tsx'

/**
 * A page whose code and styles are fetched after the start, at the latest when it is first shown. It comes in with its content, or else says that it
 * could not be loaded. Nothing else may import its file, or the start pays for it after all.
 *
 * ```ts
 * const OrdersPage = lazyPage(async () => (await import('./orders-page.tsx')).OrdersPage)
 * ```
 */
export function lazyPage<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props> {
  let loaded: ComponentType<Props> | undefined
  const fetchPage = async () => (loaded = await load())
  unfetched.push(fetchPage)
  return function LazyPage(props) {
    const [Page, setPage] = useState(() => loaded)
    const [attempt, setAttempt] = useState(1)
    const [failures, setFailures] = useState(0)
    useArrivalHold(!Page && failures === 0)
    useEffect(() => {
      if (Page) return
      fetchFailedStyles()
      fetchPage().then(
        (page) => setPage(() => page),
        (error: unknown) => {
          logFailure('load page', error)
          setFailures(attempt)
        },
      )
    }, [Page, attempt])

    if (Page) return <Page {...props} />
    if (failures === 0) return null
    const retry = () => {
      // The file is gone with a newer version, or the browser holds on to its failure.
      if (failures > 1) return location.reload()
      setAttempt(failures + 1)
    }
    return <PageFailure onRetry={retry} />
  }
}

/** Fetches one page after another whenever the app has nothing else to do, so that no press waits for its page. */
export async function fetchPagesWhenIdle(): Promise<void> {
  try {
    // A page may bring further ones, which join the end.
    for (const fetchPage of unfetched) {
      await idle()
      await fetchPage()
    }
  } catch {
    // The page tells of it when somebody opens it.
  }
}

const unfetched: (() => Promise<unknown>)[] = []

/** WebKit does not tell when it is idle. */
const idle = () =>
  new Promise((resolve) =>
    'requestIdleCallback' in globalThis ? requestIdleCallback(resolve) : setTimeout(resolve, 100),
  )

const failedStyles = new Set<HTMLLinkElement>()
globalThis.document?.head.addEventListener(
  'error',
  ({ target }) => target instanceof HTMLLinkElement && failedStyles.add(target),
  { capture: true },
)

/** An import asks for each style sheet only once, also when it never came. */
function fetchFailedStyles(): void {
  for (const link of failedStyles) link.replaceWith(link.cloneNode())
  failedStyles.clear()
}
