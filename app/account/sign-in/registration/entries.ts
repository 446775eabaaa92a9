/*
 * Defines the entries for registration and password reset, and finds the first mistake in them. A
 * mistake pairs a field with the key of its text, so that a caller can both go to the field and
 * show a translated message.
 */
import type { PlainTextKey } from '../../../texts/app-localizations.ts'

/** What a person types to register, or to reset their password. */
export interface AuthEntries {
  readonly email: string
  readonly code: string
  readonly password: string
  readonly confirmation: string
  readonly invite: string
  readonly terms: boolean
}

export const noEntries: AuthEntries = {
  email: '',
  code: '',
  password: '',
  confirmation: '',
  invite: '',
  terms: false,
}

export interface Mistake {
  readonly field: keyof AuthEntries
  readonly text: PlainTextKey
}

export const emailMistake = (email: string): Mistake | undefined =>
  /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email.trim())
    ? undefined
    : { field: 'email', text: 'platformInvalidEmail' }

/** Returns the first invalid entry; undefined when all are valid. */
export function firstMistake(
  { email, code, password, confirmation, terms }: AuthEntries,
  needs: { readonly code: boolean; readonly terms: boolean },
): Mistake | undefined {
  const mistake = emailMistake(email)
  if (mistake) return mistake
  // The password is checked as typed, without trimming, so spaces count towards the eight
  // characters.
  if (password.length < 8) return { field: 'password', text: 'platformPasswordMinLength' }
  if (confirmation !== password) return { field: 'confirmation', text: 'platformPasswordMismatch' }
  // Outer spaces around the code are ignored: ' 123456 ' passes, '12345' doesn't. Without
  // `needs.code` even an empty code is accepted.
  if (needs.code && !/^\d{6}$/.test(code.trim())) {
    return { field: 'code', text: 'platformInvalidEmailCode' }
  }
  if (needs.terms && !terms) return { field: 'terms', text: 'platformTermsRequired' }
  return undefined
}
