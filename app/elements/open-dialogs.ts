import type { ReactNode } from 'react'
import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'

/** A dialog on the screen. */
export interface OpenDialog {
  readonly id: number
  readonly content: Message | View
  /** Whether it can be closed without an answer. */
  readonly dismissible: boolean
  /** Whether it has its answer and is fading. */
  readonly leaving: boolean
  /** Closes it; null is for no answer. Only the first call counts. */
  readonly close: (answer: unknown) => void
}

/** Something told, with a button to agree and perhaps one to decline. */
export interface Message {
  readonly title: string
  readonly text: ReactNode
  readonly confirmText: string
  readonly cancelText: string | null
  readonly destructive: boolean
}

export type View = (close: (answer: unknown) => void) => ReactNode

/** The dialogs on the screen, the last one on top. */
export class OpenDialogs extends Notifier<readonly OpenDialog[]> {
  #opened = 0

  protected override build(): readonly OpenDialog[] {
    return []
  }

  /** Gives the answer, or null when there was none. */
  open(content: Message | View, dismissible: boolean): Promise<unknown> {
    const id = this.#opened++
    return new Promise((resolve) => {
      const close = (answer: unknown) => {
        this.state = this.state.map((dialog) =>
          dialog.id === id ? { ...dialog, leaving: true } : dialog,
        )
        setTimeout(() => this.#remove(id), dialogFade)
        resolve(answer)
      }
      this.state = [...this.state, { id, content, dismissible, leaving: false, close }]
    })
  }

  #remove(id: number): void {
    this.state = this.state.filter((dialog) => dialog.id !== id)
  }
}

/** In milliseconds. */
const dialogFade = 200

export const openDialogsProvider = provide(OpenDialogs)
