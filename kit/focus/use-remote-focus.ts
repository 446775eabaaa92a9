import { useEffect } from 'react'
import { makeRoomForKeyboard } from './floating-keyboard.ts'
import { followFocusKeys } from './focus-moved-by-key.ts'
import { followRemoteControl } from './remote-control.ts'

/** Marks focus that was moved by keys and, where a person has only a remote control, moves it for them. */
export function useRemoteFocus(hasOnlyRemoteControl: boolean, keyboardFloating: boolean): void {
  useEffect(followFocusKeys, [])
  useEffect(() => {
    if (hasOnlyRemoteControl) return followRemoteControl()
  }, [hasOnlyRemoteControl])
  useEffect(() => {
    if (hasOnlyRemoteControl && keyboardFloating) return makeRoomForKeyboard()
  }, [hasOnlyRemoteControl, keyboardFloating])
}
