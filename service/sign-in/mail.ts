import { html } from '../pages/html.ts'
import { table, time } from '../pages/pieces.ts'
import { programme } from '../programme.ts'

interface Mail {
  readonly to: string
  readonly text: string
  readonly sentAt: number
}

/** No mail leaves this machine: it is read in the terminal and in the back office. Mails hold codes, so none is stored. */
export const mailProgramme = programme(({ clock, print }) => {
  /** Newest first. */
  const mails: Mail[] = []
  return {
    /** The code in the latest mail to this address. */
    codeFor: (email: string) =>
      mails.find(({ to }) => to === email)?.text.match(/\d{6}/)?.[0] ?? '',
    send(to: string, text: string) {
      mails.unshift({ to, text, sentAt: clock.now() })
      mails.splice(50)
      print(`Mail to ${to}: ${text}`)
    },
    office: {
      title: 'Mails',
      show: () =>
        mails.length === 0
          ? html`<p class="muted">None was sent since the start. Reload this page to see new ones.</p>`
          : table(
              ['Sent', 'To', 'Text'],
              mails.map(({ sentAt, to, text }) => [time(sentAt), to, text]),
            ),
    },
  }
})
