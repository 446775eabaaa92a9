import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import { onTestFinished } from 'vitest'
import { texts } from '../gallery/texts.ts'
import { UiLocalizationsScope } from '../shell/ui-localizations.ts'
import { Theme } from '../theme/theme.tsx'
import { defaultTheme } from '../theme/theme-data.ts'

let root: Root | undefined

/**
 * Renders synchronously, in place of what the test has shown before, and with the contexts that the kit's views expect.
 * The content is removed when the test ends.
 */
export function show(content: ReactNode, theme = defaultTheme()): void {
  const stage = (root ??= setUpStage())
  flushSync(() =>
    stage.render(
      <Theme data={theme}>
        <UiLocalizationsScope value={texts}>{content}</UiLocalizationsScope>
      </Theme>,
    ),
  )
}

function setUpStage(): Root {
  const place = document.body.appendChild(document.createElement('main'))
  const stage = createRoot(place)
  onTestFinished(() => {
    stage.unmount()
    place.remove()
    root = undefined
  })
  return stage
}
