/*
 * Checks the first moments of a floating dialog: that it ends up fully visible when glass arrives
 * midway, and that it takes no presses as it appears. Both tests open it through a navigator, and
 * the first also sets the route's `presence` by hand.
 */
import { flushSync } from 'react-dom'
import { expect, test } from 'vitest'
import { LiquidGlassScope } from '../glass/scope.tsx'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
import '../shell/insets.css'
import { show } from '../testing/show.tsx'
import { AlertDialog } from './alert-dialog.tsx'
import { showFloatingDialog } from './show-floating-dialog.tsx'

test('an alert that opens before the glass is there is seen all the same', async () => {
  const navigator = new BaseNavigator()
  const showWith = (quality?: 'ultra') =>
    show(
      <LiquidGlassScope quality={quality}>
        <Navigator navigator={navigator}>Page</Navigator>
      </LiquidGlassScope>,
    )
  showWith()
  void showFloatingDialog(navigator, () => <AlertDialog title="Launch interrupted" />)
  const { top } = navigator
  await expect.poll(() => top.isSettled).toBe(true)
  // Leaves the frame half faded, with 0.5 in its inline `opacity`.
  top.presence.jumpTo(0.5)
  // With glass, an alert fades through `--fade` instead. An `opacity` left over from before would
  // keep it half transparent even at a presence of 1.
  showWith('ultra')
  await expect.poll(() => document.querySelectorAll('.alert-dialog > .glass')).toHaveLength(1)
  top.presence.jumpTo(1)
  expect(getComputedStyle(document.querySelector('.floating-frame')!).opacity).toBe('1')
})

test('a press just as a dialog comes neither answers nor closes it', async () => {
  const navigator = new BaseNavigator()
  show(
    <div style={{ position: 'fixed', inset: 0 }}>
      <Navigator navigator={navigator}>Page</Navigator>
    </div>,
  )
  // Renders the dialog at once, so that the first look at it comes before its animation has got
  // anywhere.
  flushSync(() => void showFloatingDialog(navigator, () => <AlertDialog title="Planned work" />))
  /** What a press in the middle, and one in the corner, would reach. */
  const reached = () =>
    [
      document.elementFromPoint(innerWidth / 2, innerHeight / 2),
      document.elementFromPoint(1, 1),
    ].map((element) => element?.closest('[role=alertdialog], .scrim')?.tagName)
  // Neither point reaches the dialog or its scrim yet.
  expect(reached()).toEqual([undefined, undefined])
  // Once it has come, the middle reaches the panel, a `div`, and the corner the scrim, a `button`.
  await expect.poll(reached).toEqual(['DIV', 'BUTTON'])
})
