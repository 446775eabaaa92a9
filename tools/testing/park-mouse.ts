import { beforeEach } from 'vitest'
import { cdp } from 'vitest/browser'

// Files share a tab, and what a test shows would lie under the mouse where the one before has left it.
beforeEach(async () => {
  await cdp().send('Input.dispatchMouseEvent', { type: 'mouseMoved', x: -1, y: -1 })
})
