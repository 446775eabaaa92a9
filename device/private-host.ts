/** Whether a host is this machine or in a private network. Expects the normalised host of a parsed `URL`. */
export function isPrivateHost(host: string): boolean {
  if (/(^|\.)localhost\.?$|\.local\.?$|:/.test(host)) return true
  const address = /^(\d+)\.(\d+)\.\d+\.\d+$/.exec(host)
  if (!address) return false
  const [first = 0, second = 0] = address.slice(1).map(Number)
  return (
    [0, 10, 127].includes(first) ||
    first >= 224 ||
    (first === 100 && second >= 64 && second < 128) ||
    (first === 169 && second === 254) ||
    (first === 172 && second >= 16 && second < 32) ||
    (first === 192 && second === 168)
  )
}
