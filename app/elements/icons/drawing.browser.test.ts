/*
 * Draws tiny SVGs with `drawSvg` in a real browser and compares the centre pixel with opaque red.
 * The first group checks that paint survives the conversion to plain shapes, the second that
 * costly parts are dropped without losing the shape. The last group checks that short texts which
 * expand enormously are refused.
 */
import { expect, test } from 'vitest'
import { drawSvg } from './drawing.ts'

/**
 * The view box is 9 units wide and the bitmap 9 pixels, so one unit is one pixel. The prefix `x`
 * must be declared for `x:href` to parse.
 */
const svg = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:x="http://www.w3.org/1999/xlink" viewBox="0 0 9 9">${content}</svg>`
const box = 'd="M0 0h9v9H0z"'

/**
 * Pixel (4, 4) is the centre of the 9 × 9 canvas, away from antialiased edges.
 */
async function colourOf(content: string) {
  const pen = new OffscreenCanvas(9, 9).getContext('2d')!
  pen.drawImage(await createImageBitmap(await drawSvg(svg(content), 9)), 0, 0)
  return [...pen.getImageData(4, 4, 1, 1).data]
}

const red = [255, 0, 0, 255]

// In the clip and mask case, the later paths have the default black fill, so losing either
// reference would cover the red. The colour matrix sets red to 1 and keeps alpha, which turns a
// black path red.
test.each([
  ['attributes', `<g fill="red"><path ${box}/></g>`],
  ['a style', `<path fill="blue" style="fill: red" ${box}/>`],
  [
    'style sheets',
    `<style>path { fill: blue } .a, .b { fill: red }</style><path class="b" ${box}/>`,
  ],
  [
    'a gradient',
    `<linearGradient id="a:1"><stop stop-color="red"/></linearGradient><path fill="url(#a:1)" ${box}/>`,
  ],
  ['a copy', `<defs><path id="a" ${box}/></defs><use x:href="#a" fill="red"/>`],
  [
    'a clip and a mask',
    `<clipPath id="a"><path d="M0 0h1v1z"/></clipPath><mask id="b"/><path fill="red" ${box}/><path clip-path="url(#a)" ${box}/><path style="mask: url(#b)" ${box}/>`,
  ],
  [
    'a filter that recolours',
    `<filter id="a"><feColorMatrix values="0 0 0 0 1 0 0 0 0 0 0 0 0 0 0 0 0 0 1 0"/></filter><path filter="url(#a)" ${box}/>`,
  ],
])('draws what is painted by %s', async (_, content) => {
  expect(await colourOf(content)).toEqual(red)
})

// Each case would change the centre if the costly part were kept: `invert(1)`, for example, would
// turn red into cyan.
test.each([
  ['dashes', `<path stroke="red" stroke-width="9" stroke-dasharray="0 99" d="M0 4.5h9"/>`],
  ['other filters', `<filter id="a"><feFlood/></filter><path fill="red" filter="url(#a)" ${box}/>`],
  ['a filter’s function', `<path fill="red" style="filter: invert(1)" ${box}/>`],
  [
    'HTML',
    `<path fill="red" ${box}/><foreignObject width="9" height="9"><p xmlns="http://www.w3.org/1999/xhtml" style="background: blue; height: 9px"/></foreignObject>`,
  ],
])('leaves out %s, which may cost minutes', async (_, content) => {
  expect(await colourOf(content)).toEqual(red)
})

/** Nests four levels, each of which multiplies the content of the previous one by ten. */
const levels = (level: (number: number) => string) => [1, 2, 3, 4].map(level).join('')
/**
 * Four levels give 10 × 10 × 10 × 10 = 10,000 innermost paths. `expandedLength` counts at least 50
 * for each, so 500,000 exceeds the limit of 300,000.
 */
const copies = (n: number) => `<g id="a${n}">${`<use x:href="#a${n - 1}"/>`.repeat(10)}</g>`
const masks = (n: number) =>
  `<style>.m${n} { mask: url(#m${n}) }</style><mask id="m${n}">${`<path class="m${n - 1}"/>`.repeat(10)}</mask>`

// These texts are far below the length limit themselves, so the refusal must come from
// `expandedLength`. A part that contains itself meets its own provisional length of Infinity
// there.
test.each([
  ['copies of copies', `<path id="a0" ${box}/>${levels(copies)}`],
  ['masks within masks', levels(masks)],
  ['a part that contains itself', '<g id="a"><use href="#a"/></g>'],
])('refuses a small drawing with %s', async (_, content) => {
  await expect(drawSvg(svg(content), 9)).rejects.toThrow('too costly')
})
