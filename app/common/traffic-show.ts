const trafficUnits = ['B', 'KB', 'MB', 'GB', 'TB'] as const
export type TrafficUnit = (typeof trafficUnits)[number]

/** A number of bytes, formatted with its unit. */
export interface TrafficShow {
  readonly value: string
  readonly unit: TrafficUnit
}

/** Formats a number of bytes: 1536 bytes are "1.5" with the unit "KB". */
export function traffic(bytes: number): TrafficShow {
  let value = bytes
  let unit = 0
  while (value >= 1024 && unit < trafficUnits.length - 1) {
    value /= 1024
    unit++
  }
  return { value: fixed(value), unit: trafficUnits[unit] as TrafficUnit }
}

export const trafficText = ({ value, unit }: TrafficShow): string => `${value} ${unit}`

/** Formats a number with one decimal at most: "1", "12.5". */
export const fixed = (value: number): string => value.toFixed(1).replace('.0', '')
