/**
 * A page that redirects to an address. A browser is started with this file, which only its user can read: the address
 * may have a secret, and everybody on the machine can read a program's arguments.
 */
export const redirectPage = (address: string): string => `<!doctype html>
<meta charset="utf-8">
<meta name="color-scheme" content="light dark">
<meta name="referrer" content="no-referrer">
<meta http-equiv="refresh" content="0; url=${address.replace(/[&"<>]/g, escape)}">
<title>Torvane VPN</title>
`

const escape = (character: string) => `&#${character.charCodeAt(0)};`
