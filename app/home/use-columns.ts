import { type RefCallback, useCallback, useState } from 'react'
import { followSizes } from '../../kit/common/follow-sizes.ts'

/** Returns 2 columns from a width that grows with the text size, below it 1; undefined before the first measurement. */
export function useColumns(
  widthForTwo: number,
): [columns: number | undefined, measured: RefCallback<HTMLElement>] {
  const [columns, setColumns] = useState<number>()
  const measured = useCallback(
    (element: HTMLElement | null) => {
      const measure = () => {
        const textScale =
          Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16
        setColumns(element!.clientWidth / textScale >= widthForTwo ? 2 : 1)
      }
      measure()
      return followSizes([element!], measure)
    },
    [widthForTwo],
  )
  return [columns, measured]
}
