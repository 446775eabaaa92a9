const characters = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'

/** 32 letters and digits that nobody can guess. */
export function generateRandomSecret(): string {
  // Of numbers this large, the remainders are as good as equally likely.
  const numbers = crypto.getRandomValues(new Uint32Array(32))
  return Array.from(numbers, (number) => characters[number % characters.length]).join('')
}
