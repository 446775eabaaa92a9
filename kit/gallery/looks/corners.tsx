import './corners.css'

/** The radii of the kit from a sidebar's item to a sheet, a group's first row, and a pill. */
export function Corners() {
  return (
    <div className="corners">
      {[10, 16, 24, 34].map((radius) => (
        <p key={radius} style={{ borderRadius: `calc(${radius}px * var(--smooth))` }}>
          {radius}
        </p>
      ))}
      <p style={{ borderRadius: 'calc(24px * var(--smooth)) calc(24px * var(--smooth)) 0 0' }}>
        24 above
      </p>
      <p className="pill">pill</p>
    </div>
  )
}
