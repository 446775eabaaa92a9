import { onTestFinished, vi } from 'vitest'

/**
 * To be called before the live region is shown. The function it returns lets a second pass, and tells what screen readers
 * were given to speak until then, in this order.
 */
export function followSpeech(): () => Promise<readonly string[]> {
  const lines: string[] = []
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const changes = new MutationObserver((records) => {
    for (const { addedNodes } of records)
      for (const line of addedNodes) lines.push(line.textContent!)
  })
  const attach = vi.spyOn(HTMLElement.prototype, 'attachShadow').mockImplementation(function (
    this: HTMLElement,
    options,
  ) {
    const region = Element.prototype.attachShadow.call(this, options)
    changes.observe(region, { childList: true })
    return region
  })
  onTestFinished(() => {
    vi.useRealTimers()
    attach.mockRestore()
  })
  return async () => {
    await vi.advanceTimersByTimeAsync(1000)
    return lines
  }
}
