/*
 * Mounts one of two record lists in the mobile app shell, with an API stub that answers from
 * memory, so that scrolling through many rows can be timed. `show` builds the records, overrides
 * the account and API providers, and renders; `scroll` then finds the rendered list and moves it
 * frame by frame. Both are put on the global object, where a script that drives the page can call
 * them. The list has to be in the document before `scroll` looks for it.
 */
import { createRoot } from 'react-dom/client'
import { platformAccountProvider } from '../app/account/session/signed-in.ts'
import { signedInState } from '../app/account/testing/signed-in-state.ts'
import { AgentCommissionsPage } from '../app/agent/ledger/pages.tsx'
import type { Json, JsonObject } from '../app/common/records/json.ts'
import { bannersProvider } from '../app/elements/messages/banners.ts'
import { InviteRecordsPage } from '../app/invite/list/page.tsx'
import { PlatformApi } from '../app/platform/api.ts'
import { platformApiProvider } from '../app/platform/api-provider.ts'
import { override, StateContainer } from '../app/state/container/container.ts'
import { StateContext } from '../app/state/container/use-provider.ts'
import { currentAppLocalizations } from '../app/texts/app-localizations.ts'
import { scrollerOf } from '../kit/lists/list-view.ts'
import { BaseNavigator } from '../kit/routes/base-navigator.tsx'
import { Navigator } from '../kit/routes/navigator.tsx'
import { LumiraApp } from '../kit/shell/lumira-app.tsx'
import { defaultTheme } from '../kit/theme/theme-data.ts'
import { countLate } from './measuring/frames.ts'

const stats = { invited: 0, paid: 0, grantedDays: 0, pendingDays: 0 }

const lists = {
  invitations: {
    page: <InviteRecordsPage stats={stats} giftDays={0} onPoster={undefined} />,
    recordOf: (id: number): Json => ({
      email: `${id}@home.test`,
      status: 'rewarded',
      period: 'yearly',
      days: 90,
      rewarded_at: 1.7e9,
    }),
  },
  commissions: {
    page: <AgentCommissionsPage />,
    recordOf: (id: number): Json => ({
      id,
      created_at: 1.7e9,
      email_masked: 'an***@home.test',
      order_amount: 2500,
      rate: 12,
      amount: 300,
      status: 'settled',
      trade_no_tail: id,
    }),
  },
}

/** Shows the page of a list, which gets all records in the first answer. */
function show(list: List, total: number): void {
  const { page, recordOf } = lists[list]
  const data = Array.from({ length: total }, (_, index) => recordOf(index + 1))
  // Takes over the prototype of the real API without running its constructor. The own `send`
  // ignores the path, so every request through it gets the same envelope.
  const api: PlatformApi = Object.assign(Object.create(PlatformApi.prototype), {
    send: async (_path: string, read: (envelope: JsonObject) => unknown) => read({ data, total }),
  })
  const state = new StateContainer([
    override(platformAccountProvider, signedInState()),
    override(platformApiProvider, api),
  ])
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <StateContext value={state}>
      <LumiraApp
        theme={defaultTheme()}
        isMobile
        texts={currentAppLocalizations.value}
        banners={state.read(bannersProvider)}
      >
        <Navigator navigator={new BaseNavigator()}>{page}</Navigator>
      </LumiraApp>
    </StateContext>,
  )
}

/** Scrolls in each frame from the middle on, and turns at the ends. Returns how many frames came late. */
function scroll(frames: number, pixels: number): Promise<number> {
  const view = scrollerOf(document.querySelector('.lumira-list')!)
  const end = view.scrollHeight - view.clientHeight
  // Starts in the middle. With an end of 1000 and steps of 300, `top` is 500, 800, then 1100: that
  // is past the end, so the step becomes -300, the browser clamps this position to 1000, and the
  // next one is 800.
  let [top, step] = [end / 2, pixels]
  return countLate(frames, () => {
    if (top < 0 || top > end) step = -step
    view.scrollTop = top
    top += step
  })
}

export type List = keyof typeof lists
export type ListsPage = { show: typeof show; scroll: typeof scroll }
Object.assign(globalThis, { show, scroll })
