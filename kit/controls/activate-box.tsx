import type { ReactNode } from 'react'

/** Lets pointers through to what lies below while it isn't active. Its content has to fade by itself. */
export function ActivateBox({ active, children }: { active: boolean; children: ReactNode }) {
  return <div style={{ pointerEvents: active ? undefined : 'none' }}>{children}</div>
}
