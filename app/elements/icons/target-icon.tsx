import { type ReactNode, useEffect, useState } from 'react'
import { useProvider } from '../../state/container/use-provider.ts'
import { AppGlyphs } from '../app-glyphs.ts'
import { SimpleIcon } from '../rows/row-icon.tsx'
import { BlobImage } from './blob-image.tsx'
import { targetIconsProvider } from './target-icons.ts'
import './target-icon.css'

interface CommonTargetIconProps {
  /** A URL, or a text with the icon's bytes in base64. */
  src: string
  /** Shown when the picture can't be loaded. */
  fallback?: ReactNode
}

/** An external icon with the size `--icon-size`. The space is empty while the icon loads. */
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
      for await (const newer of icons.pictures(src)) if (isShown) setPicture(newer)
      if (isShown) setPicture((latest) => (latest === 'loading' ? 'missing' : latest))
    }
    void load()
    return () => {
      isShown = false
    }
  }, [icons, src])
  if (picture === 'missing') return fallback
  return (
    <span className="target-icon">{picture !== 'loading' && <BlobImage blob={picture} />}</span>
  )
}
