// For the pages of benchmarks.

export const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve))

/** Whether so many milliseconds between two frames mean that one was missed. */
export const isLate = (gap: number): boolean => gap > 25

/** Takes one step in each frame, and returns how many frames came late. */
export async function countLate(frames: number, step: (frame: number) => void): Promise<number> {
  let late = 0
  let last = await nextFrame()
  for (let frame = 0; frame < frames; frame++) {
    step(frame)
    const now = await nextFrame()
    if (isLate(now - last)) late++
    last = now
  }
  return late
}
