/** An address that the person may mean. */
export interface PlatformEmailSuggestion {
  readonly email: string
  /** Only where it completes what was typed with a domain: "@gmail.com". */
  readonly label: string | null
}

/** The remembered addresses that fit what was typed, then what it may become at the common providers. */
export function platformEmailSuggestions(
  typed: string,
  remembered: readonly string[],
): PlatformEmailSuggestion[] {
  const text = typed.trim()
  const key = text.toLowerCase()
  // The latest is filled in beforehand, which must not hide the others.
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
