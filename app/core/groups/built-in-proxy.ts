/** Whether the name is one of the core's own proxies, which lead to no line. */
export const isBuiltInProxy = (name: string): boolean => names.has(name)

const names = new Set(['DIRECT', 'REJECT', 'REJECT-DROP', 'COMPATIBLE'])
