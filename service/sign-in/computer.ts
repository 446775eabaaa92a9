/*
 * Plays a computer that signs in by QR code. Opening the page creates a code and draws it; the
 * script on the page then posts the code's id and poll secret about once a second and shows the
 * sentence that comes back. This goes on until an answer has no true `goesOn`. Nothing is
 * remembered here between two polls, as the form carries all that `look` needs.
 */
import encodeQR from 'qr'
import { page } from '../pages/frame.ts'
import { html } from '../pages/html.ts'
import { hidden } from '../pages/pieces.ts'
import { programme, Refusal, type SentFields } from '../programme.ts'
import { qrSignInProgramme } from './qr.ts'

/** The app scans codes and never shows one. So a page of the website plays the computer that wants to be let in. */
export const computerProgramme = programme(({ accounts, origins, use }) => {
  const signIn = use(qrSignInProgramme)

  // The poll that finds the approval also makes the exchange, so `approved` needs no sentence in
  // `progress`. The new session serves only to look up the address that is shown.
  const look = (sent: SentFields): Progress => {
    const { state } = signIn.status(sent)
    if (state !== 'approved') return progress[state]
    const { account } = accounts.sessionOf(signIn.exchange(sent).auth_data)
    return { text: `This computer is signed in as ${account.email}.`, goesOn: false }
  }
  // A refusal, such as that of an expired code, becomes the last sentence on the page and ends the
  // polling.
  const poll = (sent: SentFields): Progress => {
    try {
      return look(sent)
    } catch (error) {
      if (error instanceof Refusal) return { text: error.message, goesOn: false }
      throw error
    }
  }
  return {
    pages: {
      'GET /zhs/computer/': () => draw(signIn.create(computer)),
      'POST /zhs/computer/': ({ form }) => ({
        type: 'application/json',
        content: JSON.stringify(poll(form)),
      }),
    },
    office: {
      title: 'Another computer',
      show: () =>
        html`<p><a href="${origins.website}/zhs/computer/" target="_blank">Open a computer that shows a QR code</a>,
        and let it in with “Scan” on the Me page of the app.</p>`,
    },
  }
})

/**
 * What the played computer says of itself when it asks for a code.
 */
const computer = {
  platform: 'linux',
  model: 'Played computer',
  os_version: 'Debian 13',
  app_version: '1.0.0',
}

interface Progress {
  readonly text: string
  readonly goesOn: boolean
}

/**
 * The sentence for `pending` also opens the page, so polls change nothing there until a phone
 * scans.
 */
const progress = {
  pending: { text: 'Waiting for a phone to scan the code.', goesOn: true },
  scanned: { text: 'Scanned. Approve the sign-in on the phone.', goesOn: true },
  consumed: { text: 'This computer is signed in.', goesOn: false },
  cancelled: { text: 'The sign-in was cancelled.', goesOn: false },
  invalidated: { text: 'The approval of the phone no longer holds.', goesOn: false },
}

function draw({
  qr_id,
  scan_secret,
  poll_secret,
}: Record<'qr_id' | `${'scan' | 'poll'}_secret`, string>) {
  // The picture holds the scan secret only. The poll secret stays in the page's form, so scanning
  // doesn't give a phone what the exchange needs.
  const gif = encodeQR(JSON.stringify({ version: 1, qr_id, scan_secret }), 'gif', {
    scale: 6,
    border: 4,
  })
  const picture = `data:image/gif;base64,${Buffer.from(gif).toString('base64')}`
  // The script sets the next timer after an answer has come, so polls never overlap. If the
  // service is gone, the fallback has no `goesOn`, which stops the polling and hides the code. The
  // status is written only when it changes, to spare screen readers repeats.
  return page(
    'Sign this computer in',
    html`<p role="status">${progress.pending.text}</p>
    <section>
      <img src="${picture}" alt="The QR code of this sign-in" style="display: block; margin: auto">
      <p>In the app, choose “Scan” on the Me page. Without a camera,
      <a href="${picture}" download="sign-in-code.gif">save the picture</a> and pick it with “Choose from album”.</p>
    </section>
    <p><a href="/zhs/computer/">Show a new code</a></p>
    <form hidden action="/zhs/computer/">${hidden('qr_id', qr_id)}${hidden('poll_secret', poll_secret)}</form>
    <script>
      const form = document.querySelector('form')
      const status = document.querySelector('[role=status]')
      async function poll() {
        const body = new URLSearchParams(new FormData(form))
        const { text, goesOn } = await fetch(form.action, { method: 'POST', body })
          .then((answer) => answer.json())
          .catch(() => ({ text: 'Torvane no longer runs.' }))
        if (status.textContent !== text) status.textContent = text
        if (goesOn) setTimeout(poll, 1000)
        else document.querySelector('section').hidden = true
      }
      setTimeout(poll, 1000)
    </script>`,
  )
}
