/*
 * Reads the path from either spelling of the option and throws if it is given twice or without a
 * path.
 */
import { PlatformConfigOptionException } from '../../common/exceptions.ts'

/** The file that the command line names with "--platform-config <path>" or "--platform-config=<path>". */
export function platformConfigArgument(commandLine: readonly string[]): string | undefined {
  const paths = commandLine.flatMap((argument, index) => {
    if (argument.startsWith(`${option}=`)) return argument.slice(option.length + 1)
    if (argument !== option) return []
    const next = commandLine[index + 1] ?? ''
    // Another option is not taken for the path: "--platform-config --x" gives '', like an option
    // at the very end, and is rejected below.
    return next.startsWith('--') ? '' : next
  })
  if (paths.length > 1) throw new PlatformConfigOptionException(`Duplicate ${option} argument`)
  if (paths[0]?.trim() === '')
    throw new PlatformConfigOptionException(`${option} requires a file path`)
  return paths[0]
}

const option = '--platform-config'
