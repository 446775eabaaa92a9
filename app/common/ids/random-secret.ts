const characters = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789'

/** Generates a secret of 32 random letters and digits. */
export function generateRandomSecret(): string {
  // The modulo bias of 32-bit numbers is negligible here.
  const numbers = crypto.getRandomValues(new Uint32Array(32))
  return Array.from(numbers, (number) => characters[number % characters.length]).join('')
}
