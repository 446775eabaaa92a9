/** "proxy.test:1080", or "[::1]:1080" for an IPv6 address. */
export function hostAndPort(host: string, port: number): string {
  const bare = host.replace(/[[\]]/g, '')
  return bare.includes(':') ? `[${bare}]:${port}` : `${bare}:${port}`
}
