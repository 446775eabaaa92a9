import { useEffect } from 'react'
import { followFocusKeys } from './focus-moved-by-key.ts'
import { followRemoteControl } from './remote-control.ts'

/** Follows the keys that move the focus and, where a person has only a remote control, moves it for them. */
export function useRemoteFocus(hasOnlyRemoteControl: boolean): void {
  useEffect(followFocusKeys, [])
  useEffect(() => {
    if (hasOnlyRemoteControl) return followRemoteControl()
  }, [hasOnlyRemoteControl])
}
