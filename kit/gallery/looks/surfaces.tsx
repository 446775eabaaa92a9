/*
 * Shows static samples for checking a theme by eye: nested surface levels, shadows at four
 * elevations, and controls on which to see focus rings. It holds no state; the colours and shadows
 * come from CSS variables and classes.
 */
import { ElevatedSurfaceTheme } from '../../theme/theme.tsx'
import './surfaces.css'

/** The surface levels on the page and in a sheet, shadows, and focus rings. */
export function Surfaces() {
  return (
    <div className="surfaces">
      <Ladder />
      <ElevatedSurfaceTheme>
        <Ladder inSheet />
      </ElevatedSurfaceTheme>
      <div className="shadows">
        {[0, 1, 3, 6].map((elevation) => (
          <p key={elevation} className="surface" style={{ '--elevation': elevation }}>
            {elevation} px
          </p>
        ))}
      </div>
      <div className="rings">
        <button type="button">Inside</button>
        <button type="button" className="filled">
          Standing off
        </button>
        <label className="focus-ring">
          Around all parts <input type="checkbox" />
        </label>
      </div>
    </div>
  )
}

/**
 * Each level is nested in the one before it. `inSheet` changes only the caption: the colours
 * differ because the same variables are read under the elevated theme that the caller puts around
 * it.
 */
function Ladder({ inSheet }: { inSheet?: boolean }) {
  return (
    <div className="ladder" style={{ background: 'var(--level-page)' }}>
      {inSheet ? 'page in a sheet' : 'page'}
      <div style={{ background: 'var(--level-card)' }}>
        card
        <div style={{ background: 'var(--level-block)' }}>
          block
          <div style={{ background: 'var(--level-inset)' }}>inset</div>
        </div>
      </div>
    </div>
  )
}
