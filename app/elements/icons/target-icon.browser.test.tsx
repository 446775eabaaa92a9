import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Files } from '../../../device/files.ts'
import { override } from '../../state/container/container.ts'
import { showInWindow } from '../testing/show-in-window.tsx'
import { decodeBitmap, pictureOf } from './picture.ts'
import { CommonTargetIcon } from './target-icon.tsx'
import { precacheTargetIcons, TargetIcons, targetIconsProvider } from './target-icons.ts'

async function png(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')!.fillRect(0, 0, 9, 9)
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())
}
/**
 * The handler would leave a mark on the top window if the SVG were ever run as a document.
 */
const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7" onload="top.ran=1"/>'
/**
 * The drawing has no `.svg` ending and starts with a byte order mark, so it must be recognised by
 * its content. The huge picture has 2049 × 2049 = 4,198,401 pixels, just above the limit of 2048 ×
 * 2048.
 */
const served: Record<string, () => Promise<Uint8Array> | Uint8Array> = {
  'https://a.test/large': () => png(768, 384),
  'https://a.test/small': () => png(64, 32),
  'https://a.test/drawing': () => new TextEncoder().encode(`\ufeff<?xml version="1.0"?>${svg}`),
  'https://a.test/broken.svg': () => new TextEncoder().encode('<svg'),
  'https://a.test/cut': async () => (await png(64, 64)).slice(0, 60),
  'https://a.test/huge': () => png(2049, 2049),
}

/**
 * The source itself serves as the file path, which lets `readBytes` find the same entry in
 * `served`.
 */
async function showIcon(src: string) {
  const downloaded: string[] = []
  const download = async (path: string) => {
    downloaded.push(path)
    if (!served[path]) throw new Error('Not found')
    return { path, isOutdated: false }
  }
  const files = { stat: async () => undefined, readBytes: async (path: string) => served[path]!() }
  const icons = new TargetIcons(
    { find: async () => undefined, download },
    files as Partial<Files> as Files,
  )
  const icon = <CommonTargetIcon src={src} fallback={<p>Fallback</p>} />
  const { state } = await showInWindow('phone', icon, [override(targetIconsProvider, icons)])
  return { state, downloaded }
}

// The first picture is scaled by 192 / 768 to 192 × 96. The small one is never enlarged, while an
// SVG is drawn at 192 whatever its own size.
test.each([
  ['https://a.test/large', 192],
  ['https://a.test/small', 64],
  ['https://a.test/drawing', 192],
  [`data:image/svg+xml;base64,${btoa(svg)}`, 192],
])('%s is shown %i pixels wide, runs nothing and is not fetched again', async (src, width) => {
  const { state, downloaded } = await showIcon(src)
  await expect.poll(() => document.querySelector('img')?.naturalWidth).toBe(width)
  const shown = await fetch(document.querySelector('img')!.src)
  expect(shown.headers.get('content-type'), 'also in a tab of its own').toBe('image/png')
  // By now the shown icon's bytes are cached, so precaching a link again must add no download.
  await precacheTargetIcons([src, src, ''], state.read)
  expect(downloaded).toEqual(src.startsWith('data:') ? [] : [src])
  expect(top).not.toHaveProperty('ran')
})

test.each([
  '',
  'data:image/png;base64,',
  'data:image/png;base64,not base64',
  'data:image/png;base64,AAAA',
  'https://a.test/missing',
  'https://a.test/broken.svg',
  'https://a.test/cut',
  'https://a.test/huge',
])('%j gives the fallback, and only a link is fetched', async (src) => {
  const { downloaded } = await showIcon(src)
  await expect.element(page.getByText('Fallback')).toBeVisible()
  expect(document.querySelector('img')).toBeNull()
  // A failed link appears once, so neither the failure nor the fallback starts a second download.
  expect(downloaded).toEqual(src.startsWith('https:') ? [src] : [])
})

// The two spies cover both ways of drawing: `createImageBitmap` for bitmaps, and the image's
// `decode` for SVGs.
test('an icon that is downloaded ahead is not drawn until it is shown', async () => {
  const { state, downloaded } = await showIcon('')
  const decode = vi.spyOn(window, 'createImageBitmap')
  const draw = vi.spyOn(HTMLImageElement.prototype, 'decode')
  const sources = ['https://a.test/small', 'https://a.test/drawing']
  await precacheTargetIcons(sources, state.read)
  expect(downloaded).toEqual(sources)
  expect([...decode.mock.calls, ...draw.mock.calls]).toEqual([])
})

// `decodeBitmap` labels all bytes as PNG, so the browser can't load an SVG's text as an image.
test('where a bitmap is wanted, an SVG is no picture', async () => {
  await expect(decodeBitmap(new TextEncoder().encode(svg), 192)).rejects.toThrow('no picture')
})

test('large pictures are decoded one after another, so that the page goes on', async () => {
  const decode = vi.spyOn(window, 'createImageBitmap')
  const large = await png(2000, 2000)
  const pictures = Array.from({ length: 3 }, () => decodeBitmap(large, 192))
  await pictures[0]
  // The second picture must first load an image to be measured, so its decoding hasn't begun when
  // the first one settles.
  expect(decode).toHaveBeenCalledOnce()
  await Promise.all(pictures)
  expect(decode).toHaveBeenCalledTimes(3)
})

test('so are SVGs', async () => {
  const draw = vi.spyOn(HTMLImageElement.prototype, 'decode')
  // Each call gets its own array, since `pictureOf` remembers the result by the array object and
  // would draw a shared one only once.
  const pictures = Array.from({ length: 3 }, () =>
    pictureOf(new TextEncoder().encode(svg), 'icon.svg'),
  )
  await pictures[0]
  // Less strict than for bitmaps: an SVG reaches `decode` as soon as its task starts, so the
  // second may have begun already.
  expect(draw.mock.calls.length).toBeLessThan(3)
  await Promise.all(pictures)
  expect(draw).toHaveBeenCalledTimes(3)
})
