/** Options for another thread or process. Without them, Node looks for links on the way to the file of every import. */
export const quickImports = ['--preserve-symlinks']
