import type { Page } from 'playwright-core'

/**
 * Returns a line for each page that scrolls sideways and each cut or broken text. Amounts, dates and the app's own
 * words must be whole. The service's texts, which are English, and a bar's title may be cut. For an app in a language
 * with Latin letters, `otherTexts` tells them apart: they also show in another language.
 */
export const overflowOf = (page: Page, otherTexts?: readonly string[]): Promise<string[]> =>
  page.evaluate((otherTexts) => {
    const found: string[] = []
    const isForeign = /¥|\d\d-\d\d|[а-я]|[\u3040-\u9fff\uac00-\ud7af]/i
    const mustBeWhole = (words: string) =>
      isForeign.test(words) || (otherTexts !== undefined && !otherTexts.includes(words))
    const isAddressOrHash = /:\/\/|[\da-f]{64}/
    const isSeen = (element: Element) =>
      !element.closest('[inert]') &&
      element.checkVisibility({ visibilityProperty: true, opacityProperty: true })
    const scrolls = (overflow: string) => /auto|scroll/.test(overflow)

    for (const element of document.querySelectorAll('*')) {
      if (element.scrollWidth <= element.clientWidth + 1 || !isSeen(element)) continue
      const isPage = element.clientHeight > innerHeight / 4
      if (
        element === document.documentElement ||
        (isPage && scrolls(getComputedStyle(element).overflowX))
      )
        found.push(`scrolls sideways: ${element.localName}.${element.className}`)
    }

    const isCut = (text: Node) => {
      const range = new Range()
      range.selectNode(text)
      const { left, right, bottom, height } = range.getBoundingClientRect()
      let isAbove = true
      for (let box = text.parentElement; box && height > 0; box = box.parentElement) {
        const { overflowX, overflowY, fontSize } = getComputedStyle(box)
        const room = box.getBoundingClientRect()
        // Text for screen readers only, or in a row that scrolls sideways on purpose.
        if (overflowX !== 'visible' && room.width <= 1) return false
        if (scrolls(overflowX) && box.scrollWidth > box.clientWidth) return false
        const isControl = box.localName === 'button'
        if (overflowX === 'visible' && !isControl) continue
        if (left < room.left - 1 || right > room.right + 1) return true
        isAbove &&= !scrolls(overflowY)
        if (isAbove && bottom > room.bottom + parseFloat(fontSize) / 2) return true
      }
      return false
    }
    /** Whether it names the current line, or is the small label of a field in use: either may be cut. */
    const isCaption = (element: Element) =>
      element.closest('.current-line, .field-label') &&
      getComputedStyle(element).whiteSpace === 'nowrap'
    const wholeWord =
      /[\p{Script=Latin}\p{Script=Cyrillic}]+(\s[;:?!])?|[\p{Script=Katakana}ー]+|か\u2060?月/gu
    const brokenWords = (text: Node) =>
      [...text.textContent!.matchAll(wholeWord)].filter(({ 0: word, index }) => {
        const range = new Range()
        range.setStart(text, index)
        range.setEnd(text, index + word.length)
        return new Set([...range.getClientRects()].map(({ top }) => top)).size > 1
      })
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const text = texts.currentNode
      const words = text.textContent!
      if (!mustBeWhole(words) || isAddressOrHash.test(words) || !isSeen(text.parentElement!))
        continue
      if (text.parentElement!.closest('.app-bar h1') || isCaption(text.parentElement!)) continue
      if (isCut(text)) found.push(`cut: ${words}`)
      found.push(...brokenWords(text).map(([word]) => `broken: ${word}`))
    }
    return found
  }, otherTexts)

/** The texts that the page shows. */
export const textsOf = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    const found = []
    while (texts.nextNode()) found.push(texts.currentNode.textContent!)
    return found
  })
