import { hold } from '../state/provide.ts'

/** A new version of the app that is on its way, or ready to be installed from its path. */
export type UpdateDownload =
  | { readonly status: 'downloading'; readonly tagName: string }
  | { readonly status: 'ready'; readonly tagName: string; readonly path: string }

export const updateDownloadStateProvider = hold<UpdateDownload | null>(null)
