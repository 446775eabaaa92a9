import { useCallback } from 'react'

/** Shows a picture from outside, once `picture.ts` has made a bitmap of it. */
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
