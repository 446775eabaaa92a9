/** The log levels by severity, the lowest first. "silent" turns the log off. */
export const logLevels = ['debug', 'info', 'warning', 'error', 'silent'] as const

export type LogLevel = (typeof logLevels)[number]
