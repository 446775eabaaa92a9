/*
 * Signs people in with Google and plays Google's consent page as well. `begin` stores a challenge
 * and gives the address of that page, `decide` attaches a code and the chosen e-mail address to
 * the challenge, and `login` trades the code for a session. The steps need this order, since a
 * challenge without a grant admits nobody. Challenges live in memory for ten minutes, while the
 * linked addresses are held through `keep`.
 */
import { createHash, randomBytes } from 'node:crypto'
import { secret, seedEmail } from '../accounts.ts'
import { minute } from '../clock.ts'
import { page } from '../pages/frame.ts'
import { html } from '../pages/html.ts'
import { hidden } from '../pages/pieces.ts'
import { Redirect } from '../pages/visit.ts'
import { givePlan, plans } from '../plans.ts'
import { programme, Refusal, type SentFields, textOf, wrongField } from '../programme.ts'
import { signInProgramme } from './programme.ts'

interface Challenge {
  /** The fields with which the app began the sign-in. */
  readonly asked: SentFields
  readonly until: number
  /** The authorisation code for the app, and the address of the chosen account. */
  grant?: { readonly code: string; readonly email: string }
}

/** Signing in with Google: the service's side of it, and a page that plays the provider. */
export const googleProgramme = programme(({ accounts, clock, keep, use }) => {
  // `login` adds to this very array. Code that puts another in its place would cut the link to
  // what `keep` returned.
  const { linked } = keep('google', { linked: [seedEmail('google')] })
  const { admit, codes } = use(signInProgramme)
  const challenges = new Map<unknown, Challenge>()

  // Unknown, finished and expired sign-ins get the same refusal. One begun at 1000 with ten
  // minutes of 60 seconds is found until 1599.
  const find = (name: unknown): Challenge => {
    const challenge = challenges.get(name)
    if (challenge && challenge.until > clock.now()) return challenge
    throw new Refusal(410, 'CHALLENGE_EXPIRED', 'This sign-in has expired. Begin it again.')
  }
  const begin = (asked: SentFields) => {
    // Comes first, so that a refused request leaves no challenge behind.
    checkAsking(asked)
    const challenge = randomBytes(32).toString('hex')
    challenges.set(challenge, { asked, until: clock.now() + 10 * minute })
    const query = new URLSearchParams({
      state: challenge,
      redirect_uri: textOf(asked.redirect_uri),
      code_challenge: textOf(asked.code_challenge),
      code_challenge_method: 'S256',
    })
    return { challenge, authorization_url: `https://${provider}${consentPath}?${query}` }
  }

  // There are three ways through. A linked address signs in at once, an account that isn't linked
  // must first prove its address with an e-mail code, and an unknown address gets a new account if
  // the terms are accepted.
  const login = (sent: SentFields) => {
    const email = grantedAddress(find(sent.challenge), sent)
    const known = accounts.find(email)
    if (known && !linked.includes(email)) {
      // This is an answer and not a refusal: the challenge stays, and the app sends the same
      // Google code again together with the e-mail code.
      if (sent.email_code === undefined) return { requires_email_verification: true, email }
      // The link is made inside `spend`, so a wrong or expired code leaves the address unlinked.
      codes.spend(email, sent.email_code, () => linked.push(email))
    }
    if (!known && sent.accepted_terms !== true) {
      // Unlike other refusals this one ends the sign-in, because the person has to begin again by
      // way of “Create account”.
      challenges.delete(sent.challenge)
      const message =
        'This address has no account yet. Choose “Create account” and accept the terms.'
      throw wrongField('accepted_terms', 'TERMS_REQUIRED', message)
    }
    const account = known ?? admit(email, secret(), sent)
    // Only after `admit` has succeeded, or a refused newcomer would be linked without an account.
    if (!known) linked.push(email)
    // A refusal above leaves the code valid, so that the person can correct their input and try again.
    challenges.delete(sent.challenge)
    return { ...accounts.signIn(account, sent), is_new_user: !known }
  }

  // Offers an address for each way through `login`. The newcomer takes the first free number: if 1
  // and 2 have accounts, it is newcomer3. The unlinked one is left out when all accounts are
  // linked.
  const offeredAddresses = () => {
    const unlinked = accounts.all.find(({ email }) => !linked.includes(email))
    let number = 1
    while (accounts.find(`newcomer${number}@mail.example`)) number++
    return [
      { email: `newcomer${number}@mail.example`, note: 'New: it has no account yet.' },
      ...linked.map((email) => ({ email, note: 'Linked to its account.' })),
      ...(unlinked
        ? [{ email: unlinked.email, note: 'Has an account, and needs e-mail verification.' }]
        : []),
    ]
  }
  const decide = (state: string, email: string | undefined) => {
    const challenge = find(state)
    // Adding "?" is enough, since `checkAsking` lets no address through that already has a query.
    const back = (answer: Record<string, string>) =>
      new Redirect(
        `${textOf(challenge.asked.redirect_uri)}?${new URLSearchParams({ state, ...answer })}`,
      )
    // “Decline” sends no address, so it matches nothing here and goes back as a denial, as does an
    // address that isn't on offer.
    if (!offeredAddresses().some((offered) => offered.email === email)) {
      return back({ error: 'access_denied' })
    }
    // A second press must not replace the code that is already on its way to the app.
    challenge.grant ??= { code: secret(), email: textOf(email) }
    return back({ code: challenge.grant.code })
  }

  return {
    hosts: [provider],
    publicConfig: () => ({ google_login_android: { enabled: true } }),
    seed: () =>
      accounts.seed('google', (account) => givePlan(account, plans.premium, clock.now(), null)),
    operations: {
      'POST passport/app/google/challenge': ({ data }) => begin(data),
      'POST passport/app/google/login': ({ data }) => login(data),
    },
    pages: {
      [`GET ${consentPath}`]: ({ query }) => {
        const state = query.get('state') ?? ''
        checkVisit(find(state), query)
        return consentPage(state, offeredAddresses())
      },
      [`POST ${consentPath}`]: ({ form }) => decide(form.state ?? '', form.email),
    },
  }
})

const provider = 'accounts.google.com'
/**
 * The link, both page handlers and the form must agree on this path.
 */
const consentPath = '/o/oauth2/v2/auth'

function checkAsking({ flow, accepted_terms, redirect_uri, code_challenge }: SentFields): void {
  // Only for registering. Someone who logs in with an unknown address meets the same condition in
  // `login`.
  if (flow === 'register' && accepted_terms !== true) {
    throw wrongField('accepted_terms', 'TERMS_REQUIRED', 'Accept the terms first.')
  }
  // The port is left open, as the app may listen on any; host and path must match in full, or the
  // code could be sent elsewhere.
  if (!/^http:\/\/127\.0\.0\.1:\d{1,5}\/oauth\/google\/callback$/.test(textOf(redirect_uri))) {
    throw wrongField('redirect_uri', 'REDIRECT_INVALID', 'The sign-in must lead back to the app.')
  }
  // A SHA-256 hash has 32 bytes, which make 43 characters of base64url without padding.
  if (!/^[\w-]{43}$/.test(textOf(code_challenge))) {
    throw wrongField('code_challenge', 'CHALLENGE_INVALID', 'The sign-in is not protected.')
  }
}

/**
 * The link passes through a browser on its way here, so what it says is compared with what the app
 * asked for.
 */
function checkVisit({ asked }: Challenge, query: URLSearchParams): void {
  const isAsAsked =
    query.get('code_challenge_method') === 'S256' &&
    query.get('code_challenge') === asked.code_challenge &&
    query.get('redirect_uri') === asked.redirect_uri
  if (!isAsAsked) throw new Refusal(400, 'REQUEST_INVALID', 'The app has asked for something else.')
}

/** The e-mail address that the provider confirmed. Refuses every app but the one that began the sign-in. */
function grantedAddress({ asked, grant }: Challenge, sent: SentFields): string {
  // The app shows the verifier only now. Its hash must equal the challenge from the beginning, so
  // the code alone is not enough to sign in.
  const proof = createHash('sha256').update(textOf(sent.code_verifier)).digest('base64url')
  if (grant && grant.code === sent.code && proof === asked.code_challenge) return grant.email
  throw new Refusal(401, 'GOOGLE_CODE_INVALID', 'Google has not confirmed this sign-in.')
}

const consentPage = (state: string, addresses: readonly { email: string; note: string }[]) =>
  page(
    'A stand-in for Google',
    html`<p>This is not Google, and it asks for no password. Choose who you are.</p>
    <form method="post" action="${consentPath}">
      ${hidden('state', state)}
      ${addresses.map(
        ({ email, note }) =>
          html`<button class="quiet" name="email" value="${email}" style="width: 100%; text-align: start">
          ${email}<br><small class="muted">${note}</small></button>`,
      )}
      <button>Decline</button>
    </form>`,
  )
