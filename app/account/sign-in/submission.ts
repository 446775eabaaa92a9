import { runAfterFrame } from '../../common/tasks/run-after-frame.ts'

/** Runs a task while the page is covered by its progress. Takes at least 1.5 s, so that the text there can be read. */
export async function runAuthSubmission(task: () => Promise<void>): Promise<void> {
  const read = new Promise((resolve) => runAfterFrame(() => setTimeout(resolve, 1500)))
  try {
    await task()
  } finally {
    await read
  }
}
