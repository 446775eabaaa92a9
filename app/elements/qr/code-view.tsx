import { type ReactNode, useMemo } from 'react'
import { SelectableText } from '../../../kit/input/selectable-text.tsx'
import { darkModulesPath, QrMatrix } from './matrix.ts'
import './code-view.css'

interface QrCodeViewProps {
  data: string
  /** The largest width, in pixels. */
  size: number
  /** A `BrandLogo` for its middle. */
  logo?: ReactNode
}

/** A text as a code to scan, on a white card. One that is too long for a code is there to be copied. */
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

/** In modules. */
const quietZone = 4
