import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { show } from '../testing/show.tsx'
import { announced, LiveRegion } from './live-region.tsx'

/** What a screen reader was given to speak, in this order. */
let lines: string[]
beforeEach(() => {
  lines = []
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const attach = vi.spyOn(HTMLElement.prototype, 'attachShadow')
  onTestFinished(() => {
    vi.useRealTimers()
    attach.mockRestore()
  })
  showPage()
  const changes = new MutationObserver((records) => {
    for (const { addedNodes } of records)
      for (const line of addedNodes) lines.push(line.textContent!)
  })
  changes.observe(attach.mock.results[0]!.value, { childList: true })
})

function showPage(texts: string[] = [], isUsable = true): void {
  show(
    <>
      <LiveRegion />
      <div inert={!isUsable}>
        {texts.map((text, index) => (
          <p key={index} ref={announced}>
            {text}
          </p>
        ))}
      </div>
    </>,
  )
}

/** Lets a second pass, and returns what was heard until then. */
async function heard(): Promise<string[]> {
  await vi.advanceTimersByTimeAsync(1000)
  return lines
}

test('a text is heard once when it comes, when it changes, and when it comes again', async () => {
  showPage(['Connecting', 'Connecting'])
  expect(await heard()).toEqual(['Connecting'])
  showPage(['Connected'])
  expect(await heard()).toEqual(['Connecting', 'Connected'])
  showPage()
  showPage(['Connected'])
  expect(await heard()).toEqual(['Connecting', 'Connected', 'Connected'])
})

test('a text on a page that can’t be used is heard when it can be, unless it was before', async () => {
  showPage(['The password is wrong'], false)
  expect(await heard()).toEqual([])
  showPage(['The password is wrong'])
  expect(await heard()).toEqual(['The password is wrong'])

  showPage(['The password is wrong'], false)
  await heard()
  showPage(['The password is wrong'])
  expect(await heard()).toEqual(['The password is wrong'])
})

test('an alert’s text is heard with the alert, and from the live region only once it changes', async () => {
  const alert = (text: string) =>
    show(
      <>
        <LiveRegion />
        <div role="alertdialog" aria-label="Payment" tabIndex={-1}>
          <p ref={announced}>{text}</p>
          <button type="button" autoFocus>
            Done
          </button>
        </div>
      </>,
    )
  alert('Paid')
  expect(await heard()).toEqual([])
  alert('Activated')
  expect(await heard()).toEqual(['Activated'])
})
