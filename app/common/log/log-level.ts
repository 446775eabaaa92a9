/** How much a line of the log matters, least first. "silent" is for nothing at all. */
export const logLevels = ['debug', 'info', 'warning', 'error', 'silent'] as const

export type LogLevel = (typeof logLevels)[number]
