/** "proxy.test:1080", or "[::1]:1080": without the brackets, the port would be a part of the address. */
export function hostAndPort(host: string, port: number): string {
  const bare = host.replace(/[[\]]/g, '')
  return bare.includes(':') ? `[${bare}]:${port}` : `${bare}:${port}`
}
