import { type RefCallback, useCallback, useState } from 'react'

/** How many lines have room beside each other in an element; undefined until it has been measured. */
export function useColumns(): [columns: number | undefined, measured: RefCallback<HTMLElement>] {
  const [columns, setColumns] = useState<number>()
  const measured = useCallback((element: HTMLElement | null) => {
    const measure = () => {
      const textScale = Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16
      setColumns(element!.clientWidth / textScale >= 900 ? 2 : 1)
    }
    measure()
    const resizes = new ResizeObserver(measure)
    resizes.observe(element!)
    return () => resizes.disconnect()
  }, [])
  return [columns, measured]
}
