import { type Content, type Html, html } from './html.ts'

/** A form of the back office that runs the action of that name. */
export const action = (name: string, label: string, fields?: Content): Html =>
  html`<form method="post">${fields}<button name="action" value="${name}">${label}</button></form>`

export const field = (label: string, name: string, { value = '', type = 'text' } = {}): Html =>
  html`<label>${label}<input name="${name}" type="${type}" value="${value}"></label>`

export const hidden = (name: string, value: string | number): Html =>
  html`<input type="hidden" name="${name}" value="${value}">`

export const checkbox = (label: string, name: string, isOn = false): Html =>
  html`<label class="check"><input type="checkbox" name="${name}" ${isOn && 'checked'}>${label}</label>`

export const choice = (label: string, name: string, options: readonly string[]): Html =>
  html`<label>${label}<select name="${name}">${options.map((option) => html`<option>${option}</option>`)}</select></label>`

/** A table that scrolls sideways when it is too wide, also by keyboard. */
export const table = (heads: readonly string[], rows: readonly (readonly Content[])[]): Html =>
  html`<div class="table" tabindex="0"><table>
    <tr>${heads.map((head) => html`<th>${head}</th>`)}</tr>
    ${rows.map((row) => html`<tr>${row.map((cell) => html`<td>${cell}</td>`)}</tr>`)}
  </table></div>`

/** Shows a time, given in seconds since the epoch, in this machine's zone. */
export const time = (seconds: number): Html =>
  html`<time>${new Date(seconds * 1000).toLocaleString('sv').slice(0, -3)}</time>`
