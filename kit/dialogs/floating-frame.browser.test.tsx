import { expect, test } from 'vitest'
import { LiquidGlassScope } from '../glass/scope.tsx'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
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
  top.presence.jumpTo(0.5)
  showWith('ultra')
  await expect.poll(() => document.querySelectorAll('.alert-dialog > .glass')).toHaveLength(1)
  top.presence.jumpTo(1)
  expect(getComputedStyle(document.querySelector('.floating-frame')!).opacity).toBe('1')
})
