export interface PlatformEmailSuggestion {
  readonly email: string
  /** The domain that completes the typed name, such as "@gmail.com"; null for a remembered address. */
  readonly label: string | null
}

/** Returns the remembered addresses that contain the typed text, then the text with the domains of common providers. */
export function platformEmailSuggestions(
  typed: string,
  remembered: readonly string[],
): PlatformEmailSuggestion[] {
  const text = typed.trim()
  const key = text.toLowerCase()
  // The latest address is filled in by default, which must not hide the others.
  const offersAll = key === remembered[0]?.toLowerCase()
  const suggestions = [
    ...remembered
      .filter((email) => offersAll || email.toLowerCase().includes(key))
      .map((email) => ({ email, label: null })),
    ...completionsOf(text).filter(({ email }) => email.toLowerCase() !== key),
  ]
  const keys = suggestions.map(({ email }) => email.toLowerCase())
  return suggestions.filter(({ email }, index) => keys.indexOf(email.toLowerCase()) === index)
}

function completionsOf(text: string): PlatformEmailSuggestion[] {
  const [, name, start = ''] = /^([^\s@]+)(?:@([^\s@]*))?$/.exec(text) ?? []
  if (name === undefined) return []
  return commonDomains
    .filter((domain) => domain.startsWith(start.toLowerCase()))
    .map((domain) => ({ email: `${name}@${domain}`, label: `@${domain}` }))
}

const commonDomains = [
  'gmail.com',
  'outlook.com',
  'icloud.com',
  'hotmail.com',
  'yahoo.com',
  'proton.me',
  'qq.com',
  '163.com',
  'naver.com',
  'yandex.ru',
  'mail.ru',
]
