/** Clones a control without its background. The clone is inert, and looks the same wherever it is inserted. */
export function pictureOf(control: HTMLElement): HTMLElement {
  const picture = control.cloneNode(true) as HTMLElement
  const originals = partsOf(control)
  for (const [index, part] of partsOf(picture).entries()) {
    const look = getComputedStyle(originals[index]!)
    for (const name of contextStyles) part.style.setProperty(name, look.getPropertyValue(name))
  }
  for (const pane of picture.querySelectorAll('.glass')) pane.remove()
  // Own ids for the glyphs' masks, as the clone must not lose them when the original is removed.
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

/** Styles that may come from the context of a control, and are copied to its clone. */
const contextStyles = [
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
