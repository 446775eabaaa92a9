/** Lets the browser draw so many frames. It tells of scrolls and sizes within one. */
export async function frames(count = 1): Promise<void> {
  for (let frame = 0; frame < count; frame++) await new Promise(requestAnimationFrame)
}
