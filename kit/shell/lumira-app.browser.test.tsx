import { expect, test } from 'vitest'
import { BannerQueue } from '../banners/banner-queue.ts'
import { texts } from '../gallery/texts.ts'
import { show } from '../testing/show.tsx'
import { defaultTheme } from '../theme/theme-data.ts'
import { LumiraApp } from './lumira-app.tsx'

test('text is as large as the person wants it, within what the app allows', async () => {
  const textSize = () => getComputedStyle(document.documentElement).fontSize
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
