/*
 * Draws an own layer for each dialog in the shared list, in the order of that list, and lets only
 * the topmost one that isn't leaving take input. A dialog's content is either a function, which
 * gets `close` and returns any view, or a message, which is drawn with a title and one or two
 * buttons. Answers go out through the dialog's `close`: true or false from the message's buttons,
 * null from Escape or a click on the scrim. Closing dialogs stay in the list for their exit, and
 * the focus returns as soon as that begins.
 */
import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef, useState } from 'react'
import { cssEasing } from '../../kit/motion/css-easing.ts'
import { springCurve } from '../../kit/motion/curve.ts'
import { springOf } from '../../kit/motion/spring.ts'
import { SurfaceScope } from '../../kit/theme/surface-scope.tsx'
import { useTheme } from '../../kit/theme/theme.tsx'
import { useProvider } from '../state/use-provider.ts'
import { type Message, type OpenDialog, openDialogsProvider } from './open-dialogs.ts'
import './dialog-host.css'

/** Shows the open dialogs over what is inside, which can't be used meanwhile. */
export function DialogHost({ children }: { children: ReactNode }) {
  const dialogs = useProvider(openDialogsProvider)
  // Skips those on their way out, so the dialog beneath becomes usable at once instead of after
  // the exit. With A open and B leaving above it, A is the top; when all are leaving there is
  // none, and the page itself can be used again.
  const top = dialogs.findLast(({ leaving }) => !leaving)
  return (
    <>
      <div className="below-dialogs" inert={top !== undefined}>
        {children}
      </div>
      {dialogs.map((dialog) => (
        <DialogLayer key={dialog.id} dialog={dialog} isTop={dialog === top} />
      ))}
    </>
  )
}

function DialogLayer({ dialog, isTop }: { dialog: OpenDialog; isTop: boolean }) {
  const { content, dismissible, leaving, close } = dialog
  const layer = useFocus(leaving)
  const isDark = useTheme().colorScheme.brightness === 'dark'
  // Shared by Escape and the scrim. When the dialog isn't dismissible, neither does anything, and
  // only the content can close it.
  const dismiss = () => dismissible && close(null)
  // Sits on the layer, which key events reach by bubbling from whatever has the focus inside. This
  // is why the focus must be in the layer, at least on the layer itself, for Escape to work.
  const takeKey = (event: KeyboardEvent) => {
    // Who still holds the key that opened the dialog has not read it yet.
    if (event.key === 'Enter' && event.repeat) event.preventDefault()
    // Escape also ends the composition of a character.
    if (event.key === 'Escape' && !event.nativeEvent.isComposing) dismiss()
  }
  return (
    <SurfaceScope level={isDark ? 'block' : 'card'}>
      <div
        ref={layer}
        className="dialog-layer"
        data-leaving={leaving}
        inert={!isTop}
        tabIndex={-1}
        onKeyDown={takeKey}
      >
        <div className="dialog-scrim" onClick={dismiss} />
        {typeof content === 'function' ? (
          <dialog open aria-modal="true">
            {content(close)}
          </dialog>
        ) : (
          <MessageDialog message={content} close={close} />
        )}
      </div>
    </SurfaceScope>
  )
}

/** Takes the focus into a new dialog, and gives it back at the end. */
function useFocus(leaving: boolean) {
  // The layer has a `tabIndex` of -1, so it can be focused from here but isn't a stop of the Tab
  // key.
  const layer = useRef<HTMLDivElement>(null)
  // Read while rendering for the first time, before the layer is in the document and before any
  // `autoFocus` takes effect. An effect would come too late and might find a button of the dialog
  // itself. State keeps this first value over later renders.
  const [before] = useState(() => document.activeElement)
  // A layout effect runs after the document has changed. When the last dialog leaves, the same
  // update has already lifted `inert` from the page, and without that the old element couldn't
  // take the focus.
  useLayoutEffect(() => {
    // Nothing may have had the focus before, hence the null. On arrival, a button with `autoFocus`
    // already has it and keeps it; the layer takes it only when nothing inside does.
    if (leaving) (before as HTMLElement | null)?.focus()
    else if (!layer.current?.contains(document.activeElement)) layer.current?.focus()
  }, [leaving, before])
  return layer
}

/**
 * `close` takes no null here, because closing without an answer is left to the layer around it.
 */
interface MessageDialogProps {
  message: Message
  close: (answer: boolean) => void
}

/**
 * The initial focus goes to the confirming button, so that Enter agrees, but to the cancelling one
 * when agreeing destroys something. The caller decides through `cancelText` whether there is a
 * second button: null leaves it out, as an alert does.
 */
function MessageDialog({ message, close }: MessageDialogProps) {
  const { title, text, confirmText, cancelText, destructive } = message
  // Several messages can be in the document at once, so fixed ids for the title and text would
  // clash and label the wrong dialog.
  const id = useId()
  return (
    <dialog
      open
      className="message-dialog"
      style={{ transitionTimingFunction: arrival }}
      role="alertdialog"
      aria-modal="true"
      aria-labelledby={`${id}title`}
      aria-describedby={`${id}text`}
    >
      <h2 id={`${id}title`}>{title}</h2>
      <div id={`${id}text`}>{text}</div>
      <footer>
        {cancelText !== null && (
          <button type="button" autoFocus={destructive} onClick={() => close(false)}>
            {cancelText}
          </button>
        )}
        <button
          type="button"
          className={destructive ? 'destructive' : 'primary'}
          autoFocus={!destructive}
          onClick={() => close(true)}
        >
          {confirmText}
        </button>
      </footer>
    </dialog>
  )
}

/**
 * Computed once when the module loads and shared by all messages. It stands below its use, which
 * is fine because it is read only when a message is rendered, after the module has run.
 */
const arrival = cssEasing(springCurve(springOf(275), 0.404))
