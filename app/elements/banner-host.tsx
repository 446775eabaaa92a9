/*
 * Draws the list that the banners' notifier keeps and sends taps back to it. Timing, order and
 * number of banners are decided there, and this side holds no state of its own. A banner that is
 * leaving stays in the list until its exit is over, so it is still drawn but is inert meanwhile.
 */
import type { CSSProperties } from 'react'
import { cssEasing } from '../../kit/motion/css-easing.ts'
import { springCurve } from '../../kit/motion/curve.ts'
import { useContainer, useProvider } from '../state/use-provider.ts'
import { overlayTopOffsetProvider } from '../state/view.ts'
import { type Banner, bannersProvider } from './banners.ts'
import './banner-host.css'

/** Shows the banners above everything else, dialogs too. */
export function BannerHost() {
  const banners = useProvider(bannersProvider)
  const topOffset = useProvider(overlayTopOffsetProvider)
  // The cast is needed because `CSSProperties` knows no custom properties.
  const style = { '--top-offset': `${topOffset}px`, '--arrival': arrival } as CSSProperties
  return (
    <div className="banners" style={style} aria-live="polite">
      {banners.map((banner) => (
        <div key={banner.id} className="banner-slot" inert={banner.leaving}>
          <BannerView banner={banner} />
        </div>
      ))}
    </div>
  )
}

/**
 * The damping is 27.2 / (2 · √(256 · 1)) = 0.85 of the critical one, so such a spring overshoots
 * its end very slightly.
 */
const arrival = cssEasing(springCurve({ mass: 1, stiffness: 256, damping: 27.2 }, 0.5))

function BannerView({ banner: { id, text, level, onTap } }: { banner: Banner }) {
  const { notifier } = useContainer()
  const look = { className: 'surface banner', 'data-level': level }
  const content = <span>{text}</span>
  if (!onTap) return <p {...look}>{content}</p>
  const tap = () => {
    // Dismissed first, so that a banner with the same text shown by `onTap` counts as new instead
    // of renewing this one, and so that this one goes even if `onTap` throws.
    notifier(bannersProvider).dismiss(id)
    onTap()
  }
  return (
    <button {...look} type="button" onClick={tap}>
      {content}
    </button>
  )
}
