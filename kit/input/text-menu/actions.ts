import { isEditable, isTextField } from '../../focus/is-text-field.ts'
import { Glyphs } from '../../glyphs/glyphs.ts'
import type { PopupMenuItem } from '../../popups/popup-menu-item.ts'
import type { UiLocalizations } from '../../shell/ui-localizations.ts'

interface Outcomes {
  /** Runs after an action that ends the menu. */
  onDone: () => void
  onPasteRefused: () => void
}

/** Returns the menu items for the current selection in a field or in other text. */
export function textActions(
  text: HTMLElement,
  texts: UiLocalizations,
  { onDone, onPasteRefused }: Outcomes,
): PopupMenuItem[] {
  const selection = isTextField(text) ? selectionInField(text) : selectionIn(text)
  const { isCollapsed, isWhole } = selection
  const canWrite = isEditable(text)
  const isSecret = text.matches('[type=password]')
  const canCopy = !isCollapsed && !isSecret
  const canSelectAll = !isWhole && (canWrite || !isSecret)

  // Only changes by `execCommand` can be undone with Ctrl+Z.
  const command = (name: 'cut' | 'copy') => () => {
    document.execCommand(name)
    onDone()
  }
  const paste = () => {
    onDone()
    readClipboard().then((pasted) => {
      // The browser may have asked for permission, and the person have moved on meanwhile.
      if (pasted && document.activeElement === text)
        document.execCommand('insertText', false, pasted)
    }, onPasteRefused)
  }
  return [
    canCopy && canWrite && { label: texts.cut, glyph: Glyphs.scissors, onTap: command('cut') },
    canCopy && { label: texts.copy, glyph: Glyphs.copy, onTap: command('copy') },
    canWrite && { label: texts.paste, glyph: Glyphs.clipboard, onTap: paste },
    isCollapsed &&
      canSelectAll &&
      !isSecret && { label: texts.select, glyph: Glyphs.selectAll, onTap: selection.selectWord },
    canSelectAll && { label: texts.selectAll, glyph: Glyphs.selectAll, onTap: selection.selectAll },
  ].filter((item) => item !== false)
}

/** Async, so that it rejects also where `navigator.clipboard` is missing. */
async function readClipboard(): Promise<string> {
  return await navigator.clipboard.readText()
}

interface TextSelection {
  readonly isCollapsed: boolean
  readonly isWhole: boolean
  readonly selectWord: () => void
  readonly selectAll: () => void
}

function selectionInField(field: HTMLInputElement | HTMLTextAreaElement): TextSelection {
  const [start, end] = [field.selectionStart!, field.selectionEnd!]
  return {
    isCollapsed: start === end,
    isWhole: end - start === field.value.length,
    selectWord: () => field.setSelectionRange(...wordAt(field.value, start)),
    selectAll: () => field.select(),
  }
}

function selectionIn(text: HTMLElement): TextSelection {
  const selection = getSelection()!
  const { anchorNode, anchorOffset } = selection
  const selected = selection.rangeCount > 0 ? selection.getRangeAt(0).toString() : ''
  const selectAll = () => selection.selectAllChildren(text)
  return {
    isCollapsed: selected === '',
    isWhole: selected.length >= text.textContent.length,
    selectWord() {
      if (!(anchorNode instanceof Text) || !text.contains(anchorNode)) return selectAll()
      const [start, end] = wordAt(anchorNode.data, anchorOffset)
      selection.setBaseAndExtent(anchorNode, start, anchorNode, end)
    },
    selectAll,
  }
}

/** Returns the bounds of the word at the caret, or right before it. */
function wordAt(text: string, caret: number): [start: number, end: number] {
  const words = new Intl.Segmenter(undefined, { granularity: 'word' }).segment(text)
  const [after, before] = [words.containing(caret), words.containing(caret - 1)]
  const { index = 0, segment = '' } = (after?.isWordLike ? after : (before ?? after)) ?? {}
  return [index, index + segment.length]
}
