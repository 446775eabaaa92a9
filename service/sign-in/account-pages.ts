/*
 * Builds the website's pages for registering and for resetting a password from one form. An
 * `Errand` holds what differs between the two, and `pagesAt` turns it into a GET that draws the
 * form and a POST that sends a code or runs the errand. A refusal on the way draws the form again
 * with its message. The switches are read at each request.
 */
import { page } from '../pages/frame.ts'
import { type Content, html } from '../pages/html.ts'
import { checkbox, field } from '../pages/pieces.ts'
import type { Form, Page } from '../pages/visit.ts'
import { programme, Refusal, wrongField } from '../programme.ts'
import { emailOf, signInProgramme } from './programme.ts'

interface Errand {
  readonly title: string
  readonly passwordLabel: string
  /**
   * A function, because for registering the answer hangs on a switch that is read anew each time.
   */
  readonly needsCode: () => boolean
  readonly moreFields?: (form: Form) => Content
  /** Returns the sentence that the person reads afterwards. */
  readonly run: (form: Form) => string
}

/** Where the website lets people register and reset their password: the app leads there while a captcha is asked for. */
export const accountPagesProgramme = programme(({ use }) => {
  const { switches, codes, register, resetPassword } = use(signInProgramme)

  // Puts back what was typed, so that a refusal costs no retyping. Enter presses the first button
  // of a form: the hidden one has no name, so Enter submits the errand and doesn't send a code.
  const draw = (errand: Errand, form: Form, notice?: Content) =>
    page(
      errand.title,
      html`${notice}<section><form method="post">
        <button hidden></button>
        ${field('Email', 'email', { type: 'email', value: form.email })}
        ${
          errand.needsCode() &&
          html`<button class="quiet" name="send" value="code">Send code</button>
          ${field('Email code', 'email_code', { value: form.email_code })}`
        }
        ${field(errand.passwordLabel, 'password', { type: 'password', value: form.password })}
        ${errand.moreFields?.(form)}
        ${switches.is_captcha === 1 && checkbox('I am a person (this plays the captcha)', 'person', Boolean(form.person))}
        <button>${errand.title}</button>
      </form></section>`,
    )
  const post = (errand: Errand, form: Form) => {
    // Present only if “Send code” was pressed, as a browser sends the name of the pressed button
    // alone.
    if (form.send) {
      codes.send(emailOf(form))
      const sent = 'The code is sent: find it in the terminal or in the back office.'
      return draw(errand, form, html`<p role="status">${sent}</p>`)
    }
    if (switches.is_captcha && !form.person) {
      throw wrongField('person', 'CAPTCHA_REQUIRED', 'Confirm that you are a person.')
    }
    return page(
      errand.title,
      html`<p role="status">${errand.run(form)} Return to the app to sign in.</p>`,
    )
  }
  const pagesAt = (path: string, errand: Errand): Record<string, Page> => ({
    // The address can bring an invitation: `?code=AB12` fills the field with AB12. The page for
    // resetting has no such field and ignores it.
    [`GET ${path}`]: ({ query }) => draw(errand, { invite_code: query.get('code') ?? '' }),
    [`POST ${path}`]: ({ form }) => {
      try {
        return post(errand, form)
      } catch (error) {
        // Only refusals are meant for the person; other errors go on to the caller.
        if (!(error instanceof Refusal)) throw error
        return draw(errand, form, html`<p role="alert">${error.message}</p>`)
      }
    },
  })

  return {
    pages: {
      ...pagesAt('/zhs/account/register/', {
        title: 'Create account',
        passwordLabel: 'Password',
        needsCode: () => switches.is_email_verify === 1,
        moreFields: (form) =>
          field('Invitation code (optional)', 'invite_code', { value: form.invite_code }),
        run: (form) => `${register(form).email} has an account now.`,
      }),
      ...pagesAt('/zhs/account/forget/', {
        title: 'Reset password',
        passwordLabel: 'New password',
        // No switch waives the code here: it takes the place of the old password as proof.
        needsCode: () => true,
        run(form) {
          resetPassword(form)
          return 'The password is changed.'
        },
      }),
    },
  }
})
