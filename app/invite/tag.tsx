import '../elements/text.css'
import './tag.css'

/** A word or two that catch the eye. `inverted` is for a ground of the primary colour. */
export function InviteTag({ label, inverted = false }: { label: string; inverted?: boolean }) {
  return (
    <span className="invite-tag" data-inverted={inverted}>
      {label}
    </span>
  )
}
