/*
 * Tells the person why this page has no connection to the host, with one notice for each reason.
 * Two of them just explain; the third lets the person move the app to this page.
 */
import { FilledButton } from '../../../kit/controls/button.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { PageNotice } from './page-notice.tsx'
import { takeOver } from './take-over.ts'

/** Why the page isn't connected to the host. */
export type DisconnectReason = 'closed' | 'open elsewhere' | 'not admitted'

export function Disconnected({ why }: { why: DisconnectReason }) {
  const texts = useAppLocalizations()
  // There is no default, so a new reason needs its own case or nothing is drawn.
  switch (why) {
    case 'closed':
      return (
        <PageNotice title={texts.appClosed}>
          <p>{texts.appClosedTip}</p>
        </PageNotice>
      )
    case 'not admitted':
      return (
        <PageNotice title={texts.appAddressSpent}>
          <p>{texts.appAddressSpentTip}</p>
        </PageNotice>
      )
    case 'open elsewhere':
      return (
        <PageNotice title={texts.appOpenElsewhere}>
          <FilledButton autoFocus onClick={takeOver}>
            {texts.appUseHere}
          </FilledButton>
        </PageNotice>
      )
  }
}
