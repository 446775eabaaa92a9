import './chip.css'

interface TonalChipProps {
  label: string
  /** A CSS colour, like that of the label. */
  color: string
  labelColor: string
}

/** A small tag. */
export function TonalChip({ label, color, labelColor }: TonalChipProps) {
  return (
    <span className="tonal-chip" style={{ background: color, color: labelColor }}>
      <bdi>{label}</bdi>
    </span>
  )
}
