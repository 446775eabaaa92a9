/*
 * Renders themes in a real browser and reads computed styles, so that custom properties and style
 * sheets are tested together. The tests cover surface levels, recolouring without a render, text
 * sizes and focus rings. Elements are found by their ids, which in the first test also name the
 * cases of the expected result.
 */
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { seededColorScheme } from '../color/color-scheme.ts'
import type { Color } from '../color/color-utils.ts'
import { elevated } from '../color/dark-surfaces.ts'
import { show } from '../testing/show.tsx'
import { SurfaceScope } from './surface-scope.tsx'
import { type AppTextStyle, fontOf } from './text-styles.ts'
import { ElevatedSurfaceTheme, Theme } from './theme.tsx'
import { themeData } from './theme-data.ts'

const light = seededColorScheme('light', 0xff2f6fed)
const dark = seededColorScheme('dark', 0xff2f6fed)

const styleOf = (id: string) => getComputedStyle(document.getElementById(id) as HTMLElement)
/**
 * Writes a colour as computed styles do and drops the alpha byte: 0xff2f6fed becomes `rgb(47, 111,
 * 237)`.
 */
const rgb = (color: Color) => `rgb(${(color >> 16) & 255}, ${(color >> 8) & 255}, ${color & 255})`

it('lays each surface one level above the one it lies on', () => {
  const Raised = ({ id }: { id: string }) => (
    <p id={id} style={{ background: 'var(--level-raised)' }} />
  )
  // The sheet keeps the level of the card around it. Its paragraph is therefore a block like the
  // one before it, and differs only by the elevated scheme.
  show(
    <>
      <Theme data={themeData(light)}>
        <Raised id="on a light page" />
      </Theme>
      <Theme data={themeData(dark, { elevatedColorScheme: elevated(dark) })}>
        <Raised id="on a dark page" />
        <SurfaceScope level="card">
          <Raised id="on a dark card" />
          <ElevatedSurfaceTheme>
            <Raised id="on a card in a dark sheet" />
          </ElevatedSurfaceTheme>
        </SurfaceScope>
      </Theme>
    </>,
  )
  const seen = [...document.querySelectorAll('p')].map(({ id }) => [
    id,
    styleOf(id).backgroundColor,
  ])
  expect(Object.fromEntries(seen)).toEqual({
    'on a light page': rgb(light.surfaceBright),
    'on a dark page': rgb(dark.surfaceContainer),
    'on a dark card': rgb(dark.surfaceContainerHigh),
    'on a card in a dark sheet': rgb(dark.surfaceContainerHighest),
  })
})

it('recolours what style sheets draw without drawing a component again', () => {
  let drawn = 0
  const Label = () => {
    drawn++
    return <p id="label" style={{ color: 'var(--on-primary-container)' }} />
  }
  // Both renders get the same element object. React then skips the component, since its props are
  // the same and it reads no context; an element made inside the loop would be drawn twice.
  const label = <Label />
  for (const scheme of [light, dark]) {
    show(<Theme data={themeData(scheme)}>{label}</Theme>)
    expect(styleOf('label').color).toBe(rgb(scheme.onPrimaryContainer))
  }
  expect(drawn).toBe(1)
})

it('sets text in its style and follows the text scale', async () => {
  const Text = ({ style, emphasized }: { style: AppTextStyle; emphasized?: boolean }) => (
    <p id={style} style={{ font: fontOf(style, emphasized) }}>
      Выберите линию
    </p>
  )
  show(
    <Theme data={themeData(light, { platform: 'linux' })}>
      <Text style="body" />
      <Text style="pageTitle" emphasized />
    </Theme>,
  )
  expect(styleOf('body')).toMatchObject({ fontSize: '17px', lineHeight: '22px', fontWeight: '400' })
  expect(styleOf('pageTitle')).toMatchObject({ fontSize: '24px', fontWeight: '700' })
  // A rem grows from 16 to 22.4 pixels, so 17 / 16 rem gives 23.8 pixels and 22 / 16 rem gives
  // 30.8.
  document.documentElement.style.fontSize = '140%'
  expect(styleOf('body')).toMatchObject({ fontSize: '23.8px', lineHeight: '30.8px' })
  // The root element outlives the test, as `show` removes only what it rendered. A size left here
  // would scale the tests that follow.
  document.documentElement.removeAttribute('style')

  await document.fonts.ready
  // `ready` settles even when no font was asked for, so the faces themselves are looked at.
  expect([...document.fonts].filter(({ status }) => status === 'loaded')).not.toEqual([])
})

it('rings the control that the keyboard reached, and the whole of one made of parts', async () => {
  show(
    <Theme data={themeData(light)}>
      <button id="button" type="button" />
      <label id="parts" className="focus-ring">
        <input id="part" type="checkbox" />
      </label>
    </Theme>,
  )
  // Tab goes through the controls in document order: first the button, then the checkbox. The
  // checkbox has no outline of its own, as the `::after` of its label draws the ring.
  await userEvent.tab()
  expect(styleOf('button')).toMatchObject({ outlineWidth: '2px', outlineColor: rgb(light.primary) })
  await userEvent.tab()
  const ring = getComputedStyle(document.getElementById('parts') as HTMLElement, '::after')
  expect(ring).toMatchObject({ borderWidth: '2px', borderColor: rgb(light.primary) })
  expect(styleOf('part').outlineStyle).toBe('none')
})
