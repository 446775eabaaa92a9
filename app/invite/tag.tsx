import '../elements/text.css'
import './tag.css'

/** A small highlighted label. `inverted` is for backgrounds in the primary colour. */
export function InviteTag({ label, inverted = false }: { label: string; inverted?: boolean }) {
  return (
    <span className="invite-tag" data-inverted={inverted}>
      {label}
    </span>
  )
}
