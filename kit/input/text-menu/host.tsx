import { useEffect, useState } from 'react'
import type { BannerQueue } from '../../banners/banner-queue.ts'
import { elasticPressOf } from '../../controls/press/elastic-press.ts'
import { isTextField } from '../../focus/is-text-field.ts'
import { FailureBoundary } from '../../status/failure-boundary.tsx'
import { useTheme } from '../../theme/theme.tsx'
import type { TextSelectionMenu } from './selection-menu.tsx'

interface Request {
  readonly time: number
  readonly text: HTMLElement
  readonly Menu: typeof TextSelectionMenu
}

/** Shows the kit's menu in place of the browser's, for every field and selectable text. It is loaded when first asked for. */
export function TextMenuHost({ banners }: { banners: BannerQueue }) {
  const [request, setRequest] = useState<Request>()
  const { platform } = useTheme()
  // There the handles are the system's, and stay. A tablet with iOS passes for macOS.
  const drawsHandles =
    platform !== 'ios' && platform !== 'macos' && 'caretPositionFromPoint' in document
  useEffect(() => {
    const ask = (event: PointerEvent) => {
      const text = textAt(event.target)
      if (!text || event.defaultPrevented) return
      event.preventDefault()
      elasticPressOf(text)?.release()
      if (isTextField(text)) text.focus()
      loadMenu(text, drawsHandles && event.pointerType === 'touch').then(
        (Menu) => setRequest({ time: event.timeStamp, text, Menu }),
        reportError,
      )
    }
    addEventListener('contextmenu', ask)
    return () => removeEventListener('contextmenu', ask)
  }, [drawsHandles])
  if (!request) return null
  const { time, text, Menu } = request
  return (
    <FailureBoundary key={time}>
      <Menu text={text} banners={banners} onGone={() => setRequest(undefined)} />
    </FailureBoundary>
  )
}

async function loadMenu(text: HTMLElement, withHandles: boolean): Promise<Request['Menu']> {
  if (!withHandles) return (await import('./selection-menu.tsx')).TextSelectionMenu
  const [{ TouchSelection }, { selectAnew }] = await Promise.all([
    import('../touch-selection/touch-selection.tsx'),
    import('../touch-selection/ends.ts'),
  ])
  await selectAnew(text)
  return TouchSelection
}

function textAt(target: EventTarget | null): HTMLElement | undefined {
  if (!(target instanceof Element)) return undefined
  // The padding of a field belongs to it.
  const field =
    target.closest('.input-decorator > .frame, .search-field')?.querySelector('.text-field') ??
    target
  // Of a field that tells of no caret, only the browser knows what is selected.
  if (isTextField(field)) return field.disabled || field.selectionStart === null ? undefined : field
  return target.closest<HTMLElement>('.selectable-text') ?? undefined
}
