import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { BannerQueue } from '../banners/banner-queue.ts'
import { defaultTheme } from '../theme/theme-data.ts'
import { LumiraApp } from './lumira-app.tsx'
import type { UiLocalizations } from './ui-localizations.ts'

test('text is as large as the person wants it, within what the app allows', async () => {
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  const textSize = () => getComputedStyle(document.documentElement).fontSize
  for (const [wanted, size] of [
    [undefined, '16px'],
    [1.2, '19.2px'],
    [2, '22.4px'],
    [0.5, '12.8px'],
  ] as const) {
    root.render(
      <LumiraApp
        theme={defaultTheme()}
        isMobile
        texts={{} as UiLocalizations}
        banners={new BannerQueue()}
        textScaleFactor={wanted}
        minTextScaleFactor={0.8}
        maxTextScaleFactor={1.4}
      >
        Lines
      </LumiraApp>,
    )
    await vi.waitFor(() => expect(textSize()).toBe(size))
  }
  root.unmount()
})
