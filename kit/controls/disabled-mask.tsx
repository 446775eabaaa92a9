import type { ReactNode } from 'react'
import './disabled-mask.css'

interface DisabledMaskProps {
  disabled: boolean
  children: ReactNode
}

/** Greys out what has no effect at the moment. It can still be changed in advance. */
export function DisabledMask({ disabled, children }: DisabledMaskProps) {
  return (
    <div className="disabled-mask" data-disabled={disabled}>
      {children}
    </div>
  )
}
