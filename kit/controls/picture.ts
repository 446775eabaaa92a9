/** A likeness of a control without its background, which looks the same wherever it is put and does nothing. */
export function pictureOf(control: HTMLElement): HTMLElement {
  const picture = control.cloneNode(true) as HTMLElement
  const originals = partsOf(control)
  for (const [index, part] of partsOf(picture).entries()) {
    const look = getComputedStyle(originals[index]!)
    for (const name of inherited) part.style.setProperty(name, look.getPropertyValue(name))
  }
  for (const pane of picture.querySelectorAll('.glass')) pane.remove()
  // The masks of its glyphs must not go with the original's.
  for (const mask of picture.querySelectorAll('mask')) {
    mask.id += '-picture'
    mask.nextElementSibling?.setAttribute('mask', `url(#${mask.id})`)
  }
  picture.removeAttribute('id')
  picture.inert = true
  Object.assign(picture.style, { translate: '', scale: '', margin: '0', background: 'none' })
  return picture
}

function partsOf(control: HTMLElement): (HTMLElement | SVGElement)[] {
  return [control, ...control.querySelectorAll<HTMLElement | SVGElement>(':not(svg *)')]
}

/** What a control takes from the place that it is in. */
const inherited = [
  'align-items',
  'border-width',
  'box-sizing',
  'color',
  'display',
  'font-family',
  'font-size',
  'font-weight',
  'gap',
  'height',
  'line-height',
  'min-height',
  'min-width',
  'padding',
  'width',
]
