import { beforeEach } from 'vitest'
import { cdp } from 'vitest/browser'

// Test files share a tab, and the mouse would hover over a page where the previous test has left it.
beforeEach(async () => {
  await cdp().send('Input.dispatchMouseEvent', { type: 'mouseMoved', x: -1, y: -1 })
})
