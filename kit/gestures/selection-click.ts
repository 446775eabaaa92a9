/** Lets a finger feel that it has come to another choice, where the device can. */
export function selectionClick(): void {
  // Before the first tap the browser refuses, and complains.
  if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(5)
}
