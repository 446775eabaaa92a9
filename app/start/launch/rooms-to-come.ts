import type { Access } from '../../state/container/scope.ts'

// What the start asks of rooms that are still to be built, each under the name that it will have there. Until then it
// does what is true without that room. Whoever builds one takes it out of here.

/** Has the pictures at hand before they are shown. */
export async function precacheTargetIcons(
  _sources: readonly string[],
  _read: Access['read'],
): Promise<void> {}
