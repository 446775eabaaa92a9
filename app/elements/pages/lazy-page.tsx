import { type ComponentType, useEffect, useState } from 'react'
import { useArrivalHold } from '../../../kit/routes/use-arrival-hold.ts'
import { logFailure } from '../../common/log/log.ts'
import { PageFailure } from './load-failure.tsx'

/**
 * A page whose code and styles are loaded after the start, at the latest when it is first shown. If that fails, the
 * page shows a message with Retry. Only this import may name the page's file: any static one would load it at the
 * start.
 *
 * ```ts const OrdersPage = lazyPage(async () => (await import('./orders-page.tsx')).OrdersPage) ```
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
      // A newer version may have removed the file, or the browser may have cached the failed import.
      if (failures > 1) return location.reload()
      setAttempt(failures + 1)
    }
    return <PageFailure onRetry={retry} />
  }
}

/** Preloads all lazy pages, one at a time, while the browser is idle. */
export async function fetchPagesWhenIdle(): Promise<void> {
  try {
    // Loading a page may add further lazy pages to the end of this list.
    for (const fetchPage of unfetched) {
      await idle()
      await fetchPage()
    }
  } catch {
    // The page shows the failure when it is opened.
  }
}

const unfetched: (() => Promise<unknown>)[] = []

/** Waits for `requestIdleCallback`, or 100 ms in WebKit, which lacks it. */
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

/** Loads failed style sheets again, which a repeated import doesn't do. */
function fetchFailedStyles(): void {
  for (const link of failedStyles) link.replaceWith(link.cloneNode())
  failedStyles.clear()
}
