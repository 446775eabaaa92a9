import { runAfterFrame } from '../../common/tasks/run-after-frame.ts'

/** Runs a task for which the page is covered. It ends no sooner than a person has read what goes on, also when it fails. */
export async function runAuthSubmission(task: () => Promise<void>): Promise<void> {
  const read = new Promise((resolve) => runAfterFrame(() => setTimeout(resolve, 1500)))
  try {
    await task()
  } finally {
    await read
  }
}
