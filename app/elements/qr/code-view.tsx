import { type ReactNode, useMemo } from 'react'
import { SelectableText } from '../../../kit/input/selectable-text.tsx'
import { darkModulesPath, QrMatrix } from './matrix.ts'
import './code-view.css'

interface QrCodeViewProps {
  data: string
  /** The maximum width in pixels. */
  size: number
  /** A `BrandLogo` in the middle of the code. */
  logo?: ReactNode
}

/** A QR code on a white card. A text that is too long for a code is shown to be copied. */
export function QrCodeView({ data, size, logo }: QrCodeViewProps) {
  const highCorrection = !!logo
  const code = useMemo(() => {
    const matrix = QrMatrix.encode(data, { highCorrection })
    return matrix && { side: matrix.size + 2 * quietZone, path: darkModulesPath(matrix) }
  }, [data, highCorrection])
  if (!code) {
    return (
      <div className="qr-code-text">
        <SelectableText>{data}</SelectableText>
      </div>
    )
  }
  return (
    <div className="qr-code" role="img" aria-label={data} style={{ '--size': `${size}px` }}>
      <svg viewBox={`${-quietZone} ${-quietZone} ${code.side} ${code.side}`} aria-hidden="true">
        <path d={code.path} />
      </svg>
      {logo && <span className="logo">{logo}</span>}
    </div>
  )
}

/** The width of the margin, in modules. */
const quietZone = 4
