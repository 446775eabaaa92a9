/*
 * Handles e-mail codes, registering, logging in and resetting a password. Registering and
 * resetting need the code last sent to the same address, while logging in needs the password
 * alone. The caller owns the map of codes, so it can read them and decides how long they live.
 */
import { randomInt } from 'node:crypto'
import { type Accounts, hashPassword, isPassword } from './accounts.ts'
import { type Programme, Refusal } from './programme.ts'

/** How people come to their accounts. The codes are those that the service has sent, by the e-mail address. */
export function signInProgramme(accounts: Accounts, emailCodes: Map<string, string>): Programme {
  const checkCode = (email: string, code: unknown) => {
    // An address without a code gives `undefined` here, which would equal a missing code. So a
    // missing code is refused first.
    if (code === undefined || emailCodes.get(email) !== code) {
      throw new Refusal(422, 'EMAIL_CODE_INVALID', 'The e-mail code is wrong.')
    }
    emailCodes.delete(email)
  }
  return {
    'POST passport/comm/sendEmailVerify': ({ data }) => {
      // The upper bound is excluded: codes run from 100000 to 999999, six digits each.
      emailCodes.set(String(data.email), String(randomInt(100_000, 1_000_000)))
      return true
    },
    'POST passport/app/register': ({ data }) => {
      const email = String(data.email)
      checkCode(email, data.email_code)
      return accounts.signIn(accounts.create(email, String(data.password)), data)
    },
    'POST passport/app/login': ({ data }) => {
      const account = accounts.find(String(data.email))
      // One refusal for both cases, so that it doesn't tell whether the address has an account.
      if (!account || !isPassword(account, String(data.password))) {
        throw new Refusal(
          422,
          'CREDENTIALS_INVALID',
          'The e-mail address or the password is wrong.',
        )
      }
      return accounts.signIn(account, data)
    },
    'POST passport/app/replace': ({ data }) =>
      accounts.replace(String(data.login_ticket), data.revoke_device_ids as unknown[]),
    'POST passport/auth/forget': ({ data }) => {
      const email = String(data.email)
      checkCode(email, data.email_code)
      const account = accounts.find(email)
      if (!account) throw new Refusal(422, 'ACCOUNT_UNKNOWN', 'There is no such account.')
      account.password = hashPassword(String(data.password))
      return true
    },
  }
}
