/** How long a test waits for what happens by itself, in milliseconds: a busy machine is slow, and what hangs still ends. */
export const patience = 40_000
