import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { useProvider } from '../../state/container/use-provider.ts'
import { AppGlyphs } from '../app-glyphs.ts'
import { SimpleIcon } from '../rows/row-icon.tsx'
import { targetIconsProvider } from './target-icons.ts'
import './target-icon.css'

interface CommonTargetIconProps {
  /** A link, or inline data in base64. */
  src: string
  /** Stands for a picture that can't be had or shown. */
  fallback?: ReactNode
}

/** An icon that somebody else has named, as large as `--icon-size` says. Its place stays empty while it loads. */
export function CommonTargetIcon({ src, fallback = placeholder }: CommonTargetIconProps) {
  const isKnown = useProvider(targetIconsProvider).isKnown(src)
  return isKnown ? <ImageCacheWidget key={src} src={src} fallback={fallback} /> : fallback
}

const placeholder = <SimpleIcon glyph={AppGlyphs.bag} />

function ImageCacheWidget({ src, fallback }: CommonTargetIconProps) {
  const icons = useProvider(targetIconsProvider)
  const [picture, setPicture] = useState<Blob | 'loading' | 'missing'>('loading')
  useEffect(() => {
    let isShown = true
    const load = async () => {
      for await (const newer of icons.pictures(src, 'read')) if (isShown) setPicture(newer)
      if (isShown) setPicture((latest) => (latest === 'loading' ? 'missing' : latest))
    }
    void load()
    return () => {
      isShown = false
    }
  }, [icons, src])
  if (picture === 'missing') return fallback
  return <span className="target-icon">{picture !== 'loading' && <Picture blob={picture} />}</span>
}

/** In an `<img>` a drawing can run no script and fetch nothing. */
function Picture({ blob }: { blob: Blob }) {
  const show = useCallback(
    (image: HTMLImageElement) => {
      const address = URL.createObjectURL(blob)
      image.src = address
      return () => URL.revokeObjectURL(address)
    },
    [blob],
  )
  return <img ref={show} alt="" draggable={false} />
}
