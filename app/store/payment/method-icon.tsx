/*
 * Picks one of three ways to show a payment method's icon in a 24-pixel frame, or a plain card
 * when none applies. The icon text is tested in order: a very short text is shown as it is, a path
 * that names a bundled drawing gets that drawing, and other text is loaded as an image. The
 * drawings are built once, when the module loads, and the component only looks them up while it
 * renders.
 */
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import {
  glyphBox,
  glyphCircle,
  glyphPath,
  glyphPolygon,
  glyphPolyline,
} from '../../../kit/glyphs/glyph-shapes.ts'
import { CommonTargetIcon } from '../../elements/icons/target-icon.tsx'
import { platformApiProvider } from '../../platform/api-provider.ts'
import { websiteOrigin } from '../../platform/operations/website.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import './method-icon.css'

/** A payment method's icon, which the service gives as a short text, the name of a bundled icon, or a URL. */
export function MethodIcon({ icon }: { icon: string }) {
  const api = useProvider(platformApiProvider)
  const text = icon.trim()
  // A relative text is resolved against the website, so "/assets/payment-icons/stripe.svg" and a
  // full URL both yield a pathname for the pattern below. `URL.parse` returns null instead of
  // throwing when the text can't be parsed.
  const address = URL.parse(text, `${websiteOrigin(api)}/`)
  // Without an address or a match the key is undefined, which the map doesn't contain, so there is
  // no drawing.
  const drawing = drawings.get(bundledPaymentIcon.exec(address?.pathname ?? '')?.[1])
  const placeholder = <GlyphIcon glyph={card} size={24} />
  // The short text has to be tested first, because "VISA" would also parse as a relative URL. Its
  // limit counts UTF-16 units, so an emoji takes two or more of the four. An empty text resolves
  // to the website's root, hence the check of `text` before the image is loaded.
  return (
    <span className="method-icon" aria-hidden="true">
      {/^[^/]{1,4}$/.test(text) ? (
        text
      ) : drawing ? (
        <GlyphIcon glyph={drawing} size={24} />
      ) : text && address ? (
        <CommonTargetIcon src={address.href} fallback={placeholder} />
      ) : (
        placeholder
      )}
    </span>
  )
}

/**
 * The first group is the key in `drawings`: "/assets/payment-icons/bank-card.png" gives
 * "bank-card". Upper case, digits and deeper folders don't match.
 */
const bundledPaymentIcon = /^\/?assets\/payment-icons\/([a-z-]+)\.(?:png|svg)$/

const frame = glyphBox('body', 3, 5.5, 21, 18.5, 3)
const card: Glyph = {
  shapes: [
    frame,
    glyphPolyline('detail', [3.2, 10], [20.8, 10]),
    glyphPolyline('detail', [6.8, 14.8], [10, 14.8]),
  ],
}

/** Bundled icons by name. They are generic, to avoid trademarks. */
const drawings = new Map<string | undefined, Glyph>(
  Object.entries({
    'bank-card': card,
    alipay: {
      shapes: [
        glyphPath(
          'line',
          'M4 8V7a3 3 0 0 1 3-3h1M16 4h1a3 3 0 0 1 3 3v1M20 16v1a3 3 0 0 1-3 3h-1M8 20H7a3 3 0 0 1-3-3v-1',
        ),
        glyphPolyline('line', [6.5, 12], [17.5, 12]),
      ],
    },
    crypto: {
      shapes: [
        glyphPolygon(
          'body',
          [12, 2.8, 2],
          [20, 7.4, 2],
          [20, 16.6, 2],
          [12, 21.2, 2],
          [4, 16.6, 2],
          [4, 7.4, 2],
        ),
        glyphCircle('detail', 12, 12, 3),
      ],
    },
    paypal: { shapes: [frame, glyphPath('detail', 'M20.8 9.8H16a2.2 2.2 0 0 0 0 4.4h4.8')] },
    stripe: {
      shapes: [
        frame,
        glyphPolyline('detail', [8, 15], [11, 9]),
        glyphPolyline('detail', [13, 15], [16, 9]),
      ],
    },
    usdt: {
      shapes: [glyphCircle('body', 12, 12, 8.8), glyphPath('detail', 'M8.5 9h7M12 9v7.5')],
    },
    wechat: {
      shapes: [
        glyphPolygon(
          'body',
          [3.5, 4.5, 4],
          [20.5, 4.5, 4],
          [20.5, 17, 4],
          [10, 17, 1],
          [3.5, 21, 0.5],
        ),
        glyphPolyline('detail', [8.8, 11], [11.1, 13.2], [15.3, 8.8]),
      ],
    },
  }),
)
