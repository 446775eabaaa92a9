/** Returns the promise's result or, after the timeout, that of `onTimeout`. */
export async function withTimeout<T>(
  promise: Promise<T>,
  onTimeout: () => T | Promise<T>,
  milliseconds = 180_000,
): Promise<T> {
  const late = Symbol('late')
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<typeof late>((resolve) => {
    timer = setTimeout(resolve, milliseconds, late)
  })
  try {
    const result = await Promise.race([promise, timeout])
    return result === late ? await onTimeout() : result
  } finally {
    clearTimeout(timer)
  }
}
