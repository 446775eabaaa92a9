/** Vibrates briefly when a finger comes to another choice, if the device can. */
export function selectionClick(): void {
  // Before the first tap, the browser refuses and logs a warning.
  if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(5)
}
