import { integer, oneOf, setOf, type ValueOf } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'

export const HotAction = oneOf([
  'start',
  'view',
  'mode',
  'proxy',
  'tun',
  'ruleMode',
  'globalMode',
  'directMode',
  'delayTest',
  'updateProfiles',
  'copyEnv',
  'exit',
])
export type HotAction = ValueOf<typeof HotAction>

export const KeyboardModifier = oneOf(['alt', 'capsLock', 'control', 'fn', 'meta', 'shift'])
export type KeyboardModifier = ValueOf<typeof KeyboardModifier>

/** The physical keys of each modifier, by the `code` of keyboard events. */
export const physicalKeys: Record<KeyboardModifier, readonly string[]> = {
  alt: ['AltLeft', 'AltRight'],
  capsLock: ['CapsLock'],
  control: ['ControlLeft', 'ControlRight'],
  fn: ['Fn'],
  meta: ['MetaLeft', 'MetaRight'],
  shift: ['ShiftLeft', 'ShiftRight'],
}

export const HotKeyAction = record({
  action: HotAction,
  /** A USB HID usage code: the page in the upper 16 bits, the key in the lower ones. */
  key: integer.orNull,
  modifiers: setOf(KeyboardModifier).or(new Set()),
})
export interface HotKeyAction extends ValueOf<typeof HotKeyAction> {}

/** Control, Alt and a letter for each action. */
export const defaultHotKeyActions: readonly HotKeyAction[] = [
  defaultHotKeyAction('view', 0x19),
  defaultHotKeyAction('start', 0x16),
  defaultHotKeyAction('mode', 0x10),
  defaultHotKeyAction('proxy', 0x13),
  defaultHotKeyAction('delayTest', 0x07),
]

function defaultHotKeyAction(action: HotAction, key: number): HotKeyAction {
  const keyboard = 0x07
  return { action, key: (keyboard << 16) | key, modifiers: new Set(['control', 'alt']) }
}
