import { maxViewBodyBytes, type ViewMessage } from '../../device/web-views.ts'

/**
 * Passes on what a page tells. A page can spoil all of it but `byPerson`: when it sends what the machine couldn't carry,
 * or more than the app could keep up with, it isn't heard any more.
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
