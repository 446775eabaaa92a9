/*
 * Renders the app's root in a real browser and reads computed styles: the text size of the root
 * element, and the space kept free for the system's bar.
 */
import { expect, onTestFinished, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { BannerQueue } from '../banners/banner-queue.ts'
import { texts } from '../gallery/texts.ts'
import { show } from '../testing/show.tsx'
import { defaultTheme } from '../theme/theme-data.ts'
import { LumiraApp } from './lumira-app.tsx'

test('text is as large as the person wants it, within what the app allows', async () => {
  const textSize = () => getComputedStyle(document.documentElement).fontSize
  // The bounds are 0.8 * 16 = 12.8 and 1.4 * 16 = 22.4 pixels. 1.2 gives 19.2, which lies between
  // them, while 2 would give 32 and 0.5 would give 8. Without a factor the browser's own size
  // counts.
  for (const [wanted, size] of [
    [undefined, '16px'],
    [1.2, '19.2px'],
    [2, '22.4px'],
    [0.5, '12.8px'],
  ] as const) {
    show(
      <LumiraApp
        theme={defaultTheme()}
        isMobile
        texts={texts}
        banners={new BannerQueue()}
        textScaleFactor={wanted}
        minTextScaleFactor={0.8}
        maxTextScaleFactor={1.4}
      >
        Lines
      </LumiraApp>,
    )
    await expect.poll(textSize).toBe(size)
  }
})

test('content begins below the system’s bar, unless that claims much of the window', async () => {
  const tell = (insets: object) => cdp().send('Emulation.setSafeAreaInsetsOverride', { insets })
  // The override belongs to the browser's page and not to what is rendered, so it would last into
  // later tests.
  onTestFinished(() => tell({}).then(() => {}))
  show(
    <LumiraApp theme={defaultTheme()} isMobile texts={texts} banners={new BannerQueue()}>
      <p style={{ paddingTop: 'var(--safe-top)' }}>Lines</p>
    </LumiraApp>,
  )
  const inset = () => getComputedStyle(document.querySelector('p') as Element).paddingTop
  const most = Math.floor(innerHeight * 0.3)
  // An inset of up to 30% of the height is kept, and one pixel more is replaced by 20. In a window
  // 800 pixels high, 240 stays and 241 becomes 20.
  for (const [top, kept] of [
    [12, 12],
    [most, most],
    [most + 1, 20],
  ]) {
    await tell({ top })
    await expect.poll(inset).toBe(`${kept}px`)
  }
})
