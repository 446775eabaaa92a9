import type { BaseNavigator, View } from '../routes/base-navigator.tsx'
import { PopGuard } from '../routes/pop-guard.tsx'
import { ChromeScope } from '../shell/chrome-scope.tsx'
import { FloatingFrame } from './floating-frame.tsx'

interface DialogOptions {
  /** Whether it can be closed without an answer. */
  dismissible?: boolean
}

/** Shows a view in the middle of the window. Returns its answer, or null when the person closed it without one. */
export function showFloatingDialog<Answer>(
  navigator: BaseNavigator,
  view: View<Answer>,
  { dismissible = true }: DialogOptions = {},
): Promise<Answer | null> {
  return navigator.open('dialog', view, (content) => (
    <PopGuard guard={dismissible ? undefined : () => false}>
      <FloatingFrame role="alertdialog" dismissible={dismissible}>
        <ChromeScope>{content}</ChromeScope>
      </FloatingFrame>
    </PopGuard>
  ))
}
