import { useState } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { loadAppLocalizations } from './app-localizations.ts'
import { useAppLocalizations } from './use-app-localizations.ts'

function Screen() {
  const texts = useAppLocalizations()
  const [count, setCount] = useState(1)
  return (
    <button type="button" onClick={() => setCount(count + 1)}>
      {texts.inviteDays(count)}
    </button>
  )
}

test('the language changes without reloading the page', async () => {
  createRoot(document.body.appendChild(document.createElement('div'))).render(<Screen />)
  const button = page.getByRole('button')
  await button.click()
  await expect.element(button).toHaveTextContent('2 days')

  await loadAppLocalizations('zh_CN')
  await expect.element(button).toHaveTextContent('2 天')
  expect(document.documentElement.lang).toBe('zh-CN')

  const fetched = performance.getEntriesByType('resource').map(({ name }) => name)
  expect(fetched.join().match(/(?<=catalogues\/)\w+/g)).toEqual(['en', 'zh_CN'])
})
