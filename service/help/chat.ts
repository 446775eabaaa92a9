import { secret } from '../accounts.ts'
import { badRequest } from '../http/exchange.ts'
import { programme, textOf } from '../programme.ts'
import { chatPage } from './chat-page.ts'

interface Conversation {
  /** The secret that lets a visitor read and write in this conversation. */
  readonly key: string
  /** Null for a guest. */
  readonly email: string | null
  /** The latest last. */
  messages: Message[]
}

/** Either a text or a picture as a data URL. */
interface Message {
  /** Whether it is the visitor's. */
  readonly isOwn: boolean
  readonly text?: string
  readonly picture?: string
}

/** The live chat, where somebody answers at once. */
export const chatProgramme = programme(({ keep }) => {
  const { conversations } = keep('chat', { conversations: [] as Conversation[] })
  const begin = (email: string | null): Conversation => {
    const conversation = { key: secret(), email, messages: [] }
    conversations.push(conversation)
    return conversation
  }
  const withKey = (key: unknown) => conversations.find((it) => it.key === textOf(key))

  return {
    operations: {
      'POST guest/support/session': ({ data }) => {
        const known = withKey(data.visitor_key)
        const { key } = known?.email === null ? known : begin(null)
        const title = known?.key === key ? 'Welcome back' : 'Welcome'
        return { html: chatPage(title, key).text, visitor_key: key }
      },
      'POST user/support/session': ({ session: { account } }) => {
        const { email } = account
        const { key } = conversations.find((it) => it.email === email) ?? begin(email)
        return { html: chatPage('Your questions', key).text }
      },
    },
    pages: {
      // Answers a message with what is new, and a request without one with the whole conversation.
      'POST /chat/': ({ form: { key, text, picture } }) => {
        const sent = readMessage(text, picture)
        // On the website a conversation begins with its first message.
        const conversation = key ? withKey(key) : sent && begin(null)
        if (!conversation) throw badRequest('There is no such conversation.')
        const added = sent ? [sent, { isOwn: false, text: answerTo(sent, conversation) }] : []
        conversation.messages = [...conversation.messages, ...added].slice(-30)
        const told = { key: conversation.key, messages: sent ? added : conversation.messages }
        return { type: 'application/json', content: JSON.stringify(told) }
      },
    },
  }
})

function readMessage(text?: string, picture?: string): Message | undefined {
  if (picture) {
    const isSound = picture.length < 300_000 && /^data:image\/jpeg;base64,[\w+/=]+$/.test(picture)
    if (!isSound) throw badRequest('That picture can’t be taken.')
    return { isOwn: true, picture }
  }
  if (text === undefined) return undefined
  if (text.trim() === '' || text.length > 2000) throw badRequest('That message can’t be taken.')
  return { isOwn: true, text: text.trim() }
}

function answerTo({ picture }: Message, { email, messages }: Conversation): string {
  if (picture) return 'Thank you for the picture. That helps.'
  if (messages.length > 0) return 'I have noted that. If a line is slow, please try another one.'
  return `Hello${email ? `, ${email}` : ''}! This is Mia. I am looking into it.`
}
