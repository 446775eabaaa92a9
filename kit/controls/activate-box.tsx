import type { ReactNode } from 'react'

/** While it isn't active, pointers reach what lies below it. Its content fades by itself. */
export function ActivateBox({ active, children }: { active: boolean; children: ReactNode }) {
  return <div style={{ pointerEvents: active ? undefined : 'none' }}>{children}</div>
}
