/*
 * Builds the HTML page, status and headers with which the loopback server answers the browser. The
 * state picks the status, the texts and the colour of the mark. The page is self-contained: styles
 * are inline and images are data URLs, as the content security policy blocks other sources. The
 * logo, the shield and the style sheet are built once when the module loads, while the texts,
 * language and nonce are read or made for each page.
 */
import type { VisitedPage } from '../../../device/visits.ts'
import { encodeBase64 } from '../../common/encodings/base64.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import brandMark from '../../elements/icons/brand-logo.svg?raw'
import { currentAppLocalizations, loadedLocale } from '../../texts/app-localizations.ts'
import { languageTag } from '../../texts/locales.ts'

/** The result of an OAuth callback: an authorization code, a refusal, or an unexpected request. */
export type GoogleCallbackState = 'received' | 'cancelled' | 'invalid'

/** The page that the browser shows after Google's redirect. */
export function googleCallbackPage(state: GoogleCallbackState): VisitedPage {
  // The header and the script tag must carry the same value, or the browser refuses to run the
  // script.
  const nonce = encodeBase64(crypto.getRandomValues(new Uint8Array(16)))
  // Refusing consent is a normal outcome, so `cancelled` gets 200 like `received`; 400 is left for
  // `invalid`.
  return {
    status: state === 'invalid' ? 400 : 200,
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': 'no-store',
      'referrer-policy': 'no-referrer',
      'x-content-type-options': 'nosniff',
      'content-security-policy': `default-src 'none'; style-src 'unsafe-inline'; img-src data:; script-src 'nonce-${nonce}'; base-uri 'none'; frame-ancestors 'none'`,
    },
    html: draw(state, nonce),
  }
}

function draw(state: GoogleCallbackState, nonce: string): string {
  const texts = currentAppLocalizations.value
  // Both texts are escaped here, so the template inserts them as they are, in the title too. The
  // cast restores the pair, as `map` returns an array of no fixed length.
  const [heading, description] = {
    received: [texts.platformGoogleCallbackReceived, texts.platformGoogleCallbackReturning],
    cancelled: [texts.platformGoogleCancelled, texts.platformGoogleCallbackCancelledHint],
    invalid: [texts.platformGoogleCallbackInvalid, texts.platformGoogleCallbackInvalidHint],
  }[state].map(escapeHtml) as [string, string]
  const text = {
    brand: escapeHtml(texts.brandName),
    badge: escapeHtml(texts.platformGoogleCallbackBadge),
    closeHint: escapeHtml(texts.platformGoogleCallbackCloseHint),
  }
  // The script removes the authorization code from the URL, and so from the browser's history.
  return `<!doctype html>
<html lang="${languageTag(loadedLocale.value)}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="light dark">
<meta name="referrer" content="no-referrer">
<link rel="icon" href="${logo}">
<title>${heading} · ${text.brand}</title>
<style>${style}</style>
<main data-state="${state}">
<header><img src="${logo}" alt="" width="36" height="36">${text.brand}</header>
<section>
<small>${shield}${text.badge}</small>
<span class="mark" aria-hidden="true">${state === 'received' ? '✓' : '!'}</span>
<h1>${heading}</h1>
<p>${description}</p>
</section>
<footer>${text.closeHint}</footer>
</main>
<script nonce="${nonce}">history.replaceState(null, '', location.pathname)</script>
`
}

/**
 * `btoa` throws on characters above U+00FF, so the SVG must not contain any, or loading this
 * module fails.
 */
const logo = `data:image/svg+xml;base64,${btoa(brandMark)}`

/**
 * The paths go into the attribute unescaped, so they must not contain double quotes.
 */
const shield = `<svg viewBox="0 0 24 24" aria-hidden="true">${AppGlyphs.shield.shapes.map(({ path }) => `<path d="${path}"/>`).join('')}</svg>`

/**
 * Replaces each of these characters by its decimal reference, such as `&` by `&#38;`. Quotes are
 * included, so the result also fits into a quoted attribute.
 */
const escapeHtml = (text: string): string =>
  text.replace(/[&<>"'/]/g, (character) => `&#${character.charCodeAt(0)};`)

/**
 * `--warn` is the default colour of the mark, which `received` alone overrides with `--good`. The
 * mark's background is mixed from `currentColor`, so it follows.
 */
const style = `
:root { --page: #f6ece7; --card: #fff8f6; --text: #231917; --soft: #5d4a43; --accent: #b04a12; --good: #006e1c; --warn: #7a5900 }
@media (prefers-color-scheme: dark) { :root { --page: #1a1210; --card: #271d1a; --text: #f1dfd9; --soft: #d0bab2; --accent: #ffb693; --good: #7bdc77; --warn: #f6be48 } }
body { margin: 0; background: var(--page); color: var(--text); font: 16px/1.5 system-ui, sans-serif }
main { display: grid; gap: 24px; align-content: center; box-sizing: border-box; max-width: 480px; min-height: 100dvh; margin: auto; padding: 24px; text-align: center }
header, small { display: flex; gap: 8px; align-items: center; justify-content: center }
header { font-weight: 600 }
svg { width: 18px; fill: none; stroke: var(--accent); stroke-width: 1.7; stroke-linecap: round; stroke-linejoin: round }
section { display: grid; gap: 16px; justify-items: center; padding: 32px; border-radius: 28px; background: var(--card) }
h1, p { margin: 0 }
h1 { font-size: 24px; line-height: 1.25 }
small, footer { color: var(--soft); font-size: 14px }
.mark { width: 72px; border-radius: 50%; font-size: 36px; line-height: 72px; color: var(--warn); background: color-mix(in srgb, currentColor 14%, transparent) }
[data-state=received] .mark { color: var(--good) }
@media (width < 420px) { main { padding: 12px } section { padding: 24px 16px } }
`
