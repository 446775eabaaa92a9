import { onTestFinished } from 'vitest'
import { commonPrint } from '../log.ts'

/** The warnings of the log from now until the running test has finished, without the mark in front of each line. */
export function watchWarnings(): string[] {
  const warnings: string[] = []
  const stop = commonPrint.follow((line, level) => {
    if (level === 'warning') warnings.push(line.replace('[APP] ', ''))
  })
  onTestFinished(stop)
  return warnings
}
