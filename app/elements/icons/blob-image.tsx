import { useCallback } from 'react'

/** Shows an external picture, which `picture.ts` has converted to a bitmap. */
export function BlobImage({ blob, className }: { blob: Blob; className?: string }) {
  const show = useCallback(
    (image: HTMLImageElement) => {
      const address = URL.createObjectURL(blob)
      image.src = address
      return () => URL.revokeObjectURL(address)
    },
    [blob],
  )
  return <img ref={show} className={className} alt="" draggable={false} />
}
