import './divider.css'

/** A fine line across, in the middle of as much space as it is given. */
export function Divider({ height = 1 }: { height?: number }) {
  return <hr className="divider" style={{ height }} />
}
