/** Generates a unique name for a temporary file. */
export function uniqueId(): string {
  const microseconds = Math.trunc((performance.timeOrigin + performance.now()) * 1000)
  const letters = Array.from({ length: 8 }, () =>
    (10 + Math.trunc(Math.random() * 26)).toString(36),
  )
  return `${microseconds}${letters.join('')}`
}
