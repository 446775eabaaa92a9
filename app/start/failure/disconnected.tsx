import { FilledButton } from '../../../kit/controls/button.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { PageNotice } from './page-notice.tsx'

/** What a page shows that has no host: another page has it, or it has ended. */
export function Disconnected({ openElsewhere }: { openElsewhere: boolean }) {
  const texts = useAppLocalizations()
  if (!openElsewhere) {
    return (
      <PageNotice title={texts.appClosed}>
        <p>{texts.appClosedTip}</p>
      </PageNotice>
    )
  }
  return (
    <PageNotice title={texts.appOpenElsewhere}>
      <FilledButton onClick={takeOver}>{texts.appUseHere}</FilledButton>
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
