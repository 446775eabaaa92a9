import { maxViewBodyBytes, type ViewMessage } from '../../device/web-views.ts'

/**
 * Passes on the messages of a page. Only `byPerson` is verified; a hostile page can forge everything else. After a
 * message that is too large, or too many in a second, the port is closed.
 */
export function listenToPage(
  port: MessagePort,
  onMessage: (message: ViewMessage) => void,
  onTooMuch: () => void,
): void {
  let second = 0
  let messages = 0
  port.onmessage = ({ data, timeStamp }: MessageEvent<ViewMessage>) => {
    const now = Math.floor(timeStamp / 1000)
    messages = now === second ? messages + 1 : 1
    second = now
    if (messages <= maxMessagesPerSecond && isBearable(data))
      return onMessage(withCheckedPerson(data))
    port.close()
    onTooMuch()
  }
}

/** Some pages change their URL at every frame while scrolling. */
const maxMessagesPerSecond = 300

function isBearable(message: ViewMessage): boolean {
  if (message.type === 'escape' || message.type === 'arrowOut') return true
  const form = message.type === 'navigate' ? message.form : undefined
  if (!form) return isShortText(message.url)
  const { contentType, body } = form
  return (
    [message.url, contentType].every(isShortText) &&
    body instanceof Uint8Array &&
    body.length <= maxViewBodyBytes
  )
}

const isShortText = (text: unknown) => typeof text === 'string' && text.length <= 65_536

/** Verifies `byPerson`: the page reports a press, and the browser confirms that there was one just now. */
function withCheckedPerson(message: ViewMessage): ViewMessage {
  if (!('byPerson' in message)) return message
  return { ...message, byPerson: message.byPerson && (navigator.userActivation?.isActive ?? true) }
}
