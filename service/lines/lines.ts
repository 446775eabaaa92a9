/** A proxy server of the service. */
export interface Line {
  /** Identifies the line, also after it was renamed, and is the user name at the proxy. */
  readonly key: string
  /** The name in the core's configuration. */
  name: string
  readonly displayName: string
  readonly countryCode: keyof typeof countryNames
  /** The lowest rank of a plan that may use it. */
  readonly rank: number
  /** Milliseconds until it answers a delay test; "silent" never answers, "refusing" refuses every connection. */
  delay: number | 'silent' | 'refusing'
  /** The city of the relay server in between. */
  readonly relay?: string
  /** The factor by which traffic through this line counts against the plan. */
  readonly rate?: number
  readonly tag?: string
}

export const freshLines = (): Line[] => [
  line('jp', 'Tokyo 1', 0, 45),
  line('jp', 'Tokyo 2', 2, 30, { relay: 'Hong Kong', rate: 1.5, tag: 'Gaming' }),
  line('jp', 'Osaka', 1, 70),
  line('hk', 'Hong Kong 1', 1, 55),
  line('hk', 'Hong Kong 2', 2, 15, { relay: 'Shenzhen', rate: 2, tag: 'Premium' }),
  line('sg', 'Singapore 1', 0, 85),
  line('sg', 'Singapore 2', 1, 100, { tag: 'Streaming' }),
  line('kr', 'Seoul', 1, 120),
  line('in', 'Mumbai', 3, 'silent'),
  line('us', 'Los Angeles', 0, 160),
  line('us', 'Seattle', 2, 140, { relay: 'Tokyo', rate: 1.5, tag: 'Streaming' }),
  line('us', 'New York', 1, 230),
  line('ca', 'Toronto', 1, 'refusing'),
  line('de', 'Frankfurt 1', 0, 205),
  line('de', 'Frankfurt 2', 2, 180, { relay: 'Singapore', rate: 1.5 }),
  line('gb', 'London', 1, 260),
  line('au', 'Sydney', 1, 280),
  line('br', 'São Paulo', 3, 680),
  line('ch', 'Zurich', 3, 190, { rate: 3, tag: 'Ultimate' }),
  line('ae', 'Dubai', 3, 150, { relay: 'Singapore', rate: 3, tag: 'Ultimate' }),
]

export const countryNames = {
  ae: 'United Arab Emirates',
  au: 'Australia',
  br: 'Brazil',
  ca: 'Canada',
  ch: 'Switzerland',
  de: 'Germany',
  gb: 'United Kingdom',
  hk: 'Hong Kong',
  in: 'India',
  jp: 'Japan',
  kr: 'South Korea',
  sg: 'Singapore',
  us: 'United States',
}

function line(
  countryCode: Line['countryCode'],
  name: string,
  rank: number,
  delay: Line['delay'],
  more: Pick<Line, 'relay' | 'rate' | 'tag'> = {},
): Line {
  const key = name.toLowerCase().replace(' ', '-')
  return { key, name, displayName: name, countryCode, rank, delay, ...more }
}
