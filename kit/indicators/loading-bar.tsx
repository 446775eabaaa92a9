import './loading-bar.css'

/** A thin strip that runs while its page loads. It takes no room, and grows in and out of the edge above it. */
export function LoadingBar({ active }: { active: boolean }) {
  return (
    <div className="loading-bar" data-active={active} aria-hidden="true">
      <span />
      <span />
    </div>
  )
}
