/*
 * Registers people, signs them in and sets new passwords, and lets the back office steer this with
 * two switches. Registering and resetting check the sent fields first, then pass the change itself
 * to codes.spend, which gets the mailed code to go with it. Registering goes on to
 * accounts.signIn, while a reset signs nobody in. The switches are one shared object, read at each
 * request and changed by the back office's form.
 */
import { type Account, isPassword, plainEmail } from '../accounts.ts'
import { html } from '../pages/html.ts'
import { action, checkbox } from '../pages/pieces.ts'
import { givePlan, plans } from '../plans.ts'
import { programme, Refusal, type SentFields, textOf, wrongField } from '../programme.ts'
import { EmailCodes } from './email-codes.ts'

/** Registering, signing in, and resetting a password. */
export const signInProgramme = programme((world) => {
  const { accounts, clock, keep, news } = world
  // Change the fields of this object but don't replace it: StateFile.keep returns the very object
  // that it stores. The values stay numbers, as a stored value of another type than its default is
  // refused at the start.
  const switches = keep('switches', { is_captcha: 0, is_email_verify: 1 })
  const codes = new EmailCodes(world)

  /** Creates the account of somebody whose e-mail address is verified, and reports it to all programmes. */
  const admit = (email: string, password: string, sent: SentFields): Account => {
    // Goes out before the account exists, so it carries only the sent fields. 'registered' waits
    // until the free plan is given.
    news.emit('registering', sent)
    const account = accounts.create(email, password)
    givePlan(account, plans.free, clock.now(), null)
    news.emit('registered', account, sent)
    return account
  }
  const register = (sent: SentFields): Account => {
    // Both fields are checked before the code is spent: a password of 7 characters is refused
    // without touching the code.
    const [email, password] = [emailOf(sent), newPasswordOf(sent)]
    const enter = () => admit(email, password, sent)
    return switches.is_email_verify ? codes.spend(email, sent.email_code, enter) : enter()
  }
  // Needs a mailed code even when is_email_verify is 0, since nothing else here ties the sender to
  // the address.
  const resetPassword = (sent: SentFields): void => {
    const [email, password] = [emailOf(sent), newPasswordOf(sent)]
    codes.spend(email, sent.email_code, () =>
      accounts.changePassword(accounts.get(email), password),
    )
  }
  /** Refuses apps while the back office demands captchas, which they can't solve. */
  const refuseCaptcha = () => {
    if (switches.is_captcha) throw new Refusal(422, 'CAPTCHA_REQUIRED', 'Continue on the website.')
  }

  return {
    switches,
    codes,
    admit,
    register,
    resetPassword,
    publicConfig: () => switches,
    operations: {
      'POST passport/comm/sendEmailVerify': ({ data }) => {
        codes.send(emailOf(data))
        return true
      },
      'POST passport/app/register': ({ data }) => {
        refuseCaptcha()
        return accounts.signIn(register(data), data)
      },
      'POST passport/app/login': ({ data }) => {
        const account = accounts.find(data.email)
        if (account && isPassword(account, textOf(data.password))) {
          return accounts.signIn(account, data)
        }
        // An unknown address and a wrong password get the same answer, so it doesn't tell which
        // addresses have an account.
        const message = 'The e-mail address or the password is wrong.'
        throw new Refusal(422, 'CREDENTIALS_INVALID', message)
      },
      'POST passport/app/replace': ({ data }) =>
        accounts.replace(textOf(data.login_ticket), data.revoke_device_ids),
      'POST passport/auth/forget': ({ data }) => {
        refuseCaptcha()
        resetPassword(data)
        return true
      },
    },
    office: {
      title: 'Switches',
      show: () =>
        action(
          'setSwitches',
          'Save switches',
          html`${checkbox('is_captcha: people register and reset on the website only', 'is_captcha', switches.is_captcha === 1)}
          ${checkbox('is_email_verify: registering needs a mailed code', 'is_email_verify', switches.is_email_verify === 1)}`,
        ),
      actions: {
        setSwitches(form) {
          // A browser leaves an unticked box out of the form: undefined becomes 0, and 'on'
          // becomes 1.
          switches.is_captcha = Number(Boolean(form.is_captcha))
          switches.is_email_verify = Number(Boolean(form.is_email_verify))
          return 'The switches are saved.'
        },
      },
    },
  }
})

/** The e-mail address that was sent; refuses an invalid one. */
export function emailOf(sent: SentFields): string {
  const email = plainEmail(sent.email)
  if (email.length <= 254 && /^[^\s@\p{C}]+@[^\s@\p{C}]+\.[^\s@\p{C}]+$/u.test(email)) return email
  throw wrongField('email', 'EMAIL_INVALID', 'This is no e-mail address.')
}

function newPasswordOf(sent: SentFields): string {
  const password = textOf(sent.password)
  if (password.length >= 8) return password
  throw wrongField('password', 'PASSWORD_TOO_SHORT', 'Use at least 8 characters for your password.')
}
