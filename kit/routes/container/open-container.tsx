import { type ReactNode, useState } from 'react'
import type { View } from '../base-navigator.tsx'
import { useNavigator } from '../route-context.ts'
import { ContainerPage } from './container-page.tsx'

/** Whether the page opens like any other, or grows out of the pressed element. */
type OpenContainerTransition = 'push' | 'containerTransform'

interface OpenContainerProps<Result> {
  transition: OpenContainerTransition
  /** Renders the one element that opens the page. */
  closedBuilder: (open: () => void) => ReactNode
  openBuilder: View<Result>
  onClosed?: (result: Result | null) => void
}

/** Something that opens into a page, such as the row of a list. */
export function OpenContainer<Result = void>(props: OpenContainerProps<Result>) {
  const { transition, closedBuilder, openBuilder, onClosed } = props
  const navigator = useNavigator()
  const [closed, setClosed] = useState<HTMLDivElement | null>(null)
  const open = async () => {
    const result = await (transition === 'push'
      ? navigator.push(openBuilder)
      : navigator.open(
          'page',
          openBuilder,
          (content) => <ContainerPage holder={closed!}>{content}</ContainerPage>,
          { recedesBelow: true },
        ))
    onClosed?.(result)
  }
  return (
    <div ref={setClosed} style={{ display: 'contents' }}>
      {closedBuilder(() => void open())}
    </div>
  )
}
