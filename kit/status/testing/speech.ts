import { onTestFinished, vi } from 'vitest'

/**
 * To be called before the live region is shown. The function it returns lets a second pass, and tells what screen readers
 * were given to speak until then, in this order.
 */
export function followSpeech(): () => Promise<readonly string[]> {
  const lines: string[] = []
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const attach = vi.spyOn(HTMLElement.prototype, 'attachShadow')
  const changes = new MutationObserver((records) => {
    for (const { addedNodes } of records)
      for (const line of addedNodes) lines.push(line.textContent!)
  })
  onTestFinished(() => {
    vi.useRealTimers()
    attach.mockRestore()
  })
  return async () => {
    for (const { value } of attach.mock.results) changes.observe(value as Node, { childList: true })
    await vi.advanceTimersByTimeAsync(1000)
    return lines
  }
}
