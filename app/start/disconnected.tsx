import { PageNotice } from './page-notice.tsx'

/** What a page shows that has no host: another page has it, or it has ended. */
export function Disconnected({ openElsewhere }: { openElsewhere: boolean }) {
  if (!openElsewhere) {
    return (
      <PageNotice title="Torvane VPN is closed">
        <p>You can close this page. To go on, start Torvane VPN again.</p>
      </PageNotice>
    )
  }
  return (
    <PageNotice title="Torvane VPN is open in another window">
      <button type="button" className="filled" onClick={takeOver}>
        Use it here
      </button>
    </PageNotice>
  )
}

/** Starts afresh: what this page knew may no longer be true. */
function takeOver(): void {
  history.replaceState({ takeOver: true }, '')
  location.reload()
}

/** Whether this page was loaded to take over. Another reload asks again. */
export function isTakingOver(): boolean {
  const takesOver = history.state?.takeOver === true
  history.replaceState(null, '')
  return takesOver
}
