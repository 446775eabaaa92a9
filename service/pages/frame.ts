/*
 * Wraps a title and some content in the one HTML frame that the back office and the error answers
 * share. The title and content pass through `html`, so plain strings are escaped and only `Html`
 * values keep their tags. With `wide` false, the placeholder in the class writes nothing and the
 * narrow column of `main` applies; with true, `main.wide` raises the limit from 30rem to 64rem for
 * the office's tables. The empty `data:,` icon spares the browser a request for a favicon, which
 * would lack the secret in its path and be refused.
 */
import { type Content, type Html, html } from './html.ts'

/** A whole HTML page, which says that the service is played. */
export const page = (title: string, content: Content, { wide = false } = {}): Html =>
  html`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>${title} · Torvane, played</title>
${style}
<header><b>Torvane</b> <span>Played on this machine. Nothing here is real.</span></header>
<main class="${wide && 'wide'}">
<h1>${title}</h1>
${content}
</main>
</html>`

/**
 * Inlined in every page, because the content security policy sent with pages allows inline styles
 * but no stylesheet from a URL. It has to be made with `html`: as a plain string its quotes and
 * the `>` of selectors would be escaped, which breaks the CSS. Each `light-dark()` pair follows
 * the `color-scheme` on `:root`, so without that line the dark colours would never be used.
 * `[hidden]` needs `!important`, since rules such as `form { display: flex }` would otherwise show
 * hidden elements again.
 */
const style = html`<style>
:root {
  color-scheme: light dark;
  --ground: light-dark(#f4f5f7, #121417);
  --card: light-dark(#fff, #1c1f24);
  --line: light-dark(#dfe2e7, #32373f);
  --muted: light-dark(#59616d, #a0a8b4);
  --accent: light-dark(#1f5fd6, #8ab4ff);
  --danger: light-dark(#b3261e, #ffb4ab);
  background: var(--ground);
  color: light-dark(#191c20, #e6e8ec);
  font: 1rem / 1.5 system-ui, sans-serif;
  accent-color: var(--accent);
}
* { box-sizing: border-box }
[hidden] { display: none !important }
body { margin: 0 }
header { display: flex; flex-wrap: wrap; gap: 0 .75rem; padding: .6rem 1rem; font-size: .875rem;
  background: light-dark(#fff3cf, #3a3012); color: light-dark(#574000, #f3dd9b) }
main { max-width: 30rem; margin: 2rem auto; padding: 0 1rem; overflow-wrap: break-word }
main.wide { max-width: 64rem }
h1 { margin: 0 0 1rem; font-size: 1.75rem; line-height: 1.2 }
h2 { margin: 0 0 .75rem; font-size: 1.125rem }
h3 { margin: 1.25rem 0 .5rem; font-size: 1rem }
section { margin: 1rem 0; padding: 1.25rem; border: 1px solid var(--line); border-radius: 1rem;
  background: var(--card); scroll-margin: 1rem }
section > :last-child { margin-bottom: 0 }
nav { display: flex; flex-wrap: wrap; gap: .25rem 1rem }
a { color: var(--accent) }
code { padding: .1em .35em; border-radius: .35em; background: var(--line) }
img, svg { max-width: 100% }
.muted { color: var(--muted) }
.figure { margin: .5rem 0; font-size: 2.25rem; font-weight: 600 }
[role=status], [role=alert] { padding: .6rem .9rem; border-radius: .6rem; color: var(--accent);
  background: color-mix(in srgb, currentColor 10%, transparent) }
[role=alert] { color: var(--danger) }
[role=status]:empty, [role=alert]:empty { padding: 0 }
.table { max-height: 30rem; overflow: auto }
table { width: 100%; border-collapse: collapse; font-size: .9375rem }
th { color: var(--muted); font-size: .8125rem; font-weight: 500; text-align: start }
th, td { padding: .45rem 1rem .45rem 0 }
td { border-top: 1px solid var(--line); font-variant-numeric: tabular-nums }
time { white-space: nowrap }
@media (width < 48rem) { th, td { white-space: nowrap } }
form { display: flex; flex-wrap: wrap; align-items: end; gap: .75rem; margin: 1rem 0 }
td form { display: inline-flex; gap: .4rem; margin: .1rem .4rem .1rem 0 }
label { display: grid; flex: 1 1 100%; gap: .2rem; min-width: 0; color: var(--muted); font-size: .875rem }
.wide label { flex: 0 1 14rem }
label.check { display: flex; flex: 1 1 100%; align-items: center; gap: .5rem; color: inherit; font-size: 1rem }
label.check input { flex: none }
input, select, textarea, button { padding: .5rem .75rem; border: 1px solid var(--line); border-radius: .6rem;
  background: var(--card); color: CanvasText; font: inherit; font-size: 1rem; min-width: 0 }
button { padding-inline: 1.1rem; border-color: transparent; background: var(--accent); color: var(--card);
  font-weight: 500; cursor: pointer }
button.quiet, td button { border-color: var(--line); background: none; color: var(--accent) }
td :is(input, select, button) { padding: .2rem .6rem; font-size: .875rem }
:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px }
</style>`
