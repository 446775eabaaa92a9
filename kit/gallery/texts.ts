/*
 * Supplies the gallery's English wording for the kit's own controls; the type annotation lets the
 * compiler find keys that are misspelt or required but absent.
 */
import type { UiLocalizations } from '../shell/ui-localizations.ts'

export const texts: UiLocalizations = {
  back: 'Back',
  cancel: 'Cancel',
  clearSearch: 'Clear search',
  close: 'Close',
  copy: 'Copy',
  cut: 'Cut',
  dialog: 'Dialog',
  more: 'More',
  noSearchResults: 'No matching results',
  paste: 'Paste',
  pasteRefused: 'The clipboard could not be read. Paste with your keyboard (Ctrl+V).',
  search: 'Search',
  select: 'Select',
  selectAll: 'Select all',
  showLess: 'Collapse',
  showMore: 'Expand',
}
