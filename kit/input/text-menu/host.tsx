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

/** Replaces the browser's context menu in every field and selectable text. The kit's menu is loaded on first use. */
export function TextMenuHost({ banners }: { banners: BannerQueue }) {
  const [request, setRequest] = useState<Request>()
  const { platform } = useTheme()
  // iOS always shows selection handles of its own. A tablet with iOS identifies as macOS.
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
  // A press on a field's padding counts as one on the field.
  const field =
    target.closest('.input-decorator > .frame, .search-field')?.querySelector('.text-field') ??
    target
  // A field that doesn't expose its selection keeps the browser's menu.
  if (isTextField(field)) return field.disabled || field.selectionStart === null ? undefined : field
  return target.closest<HTMLElement>('.selectable-text') ?? undefined
}
