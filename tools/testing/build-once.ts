import { execFileSync } from 'node:child_process'

/** Before the first walk of a run. In a process of its own, because a build changes the mode of the one it runs in. */
export function setup(): void {
  const build = "await (await import('./tools/build-page.ts')).buildPage()"
  execFileSync(process.execPath, ['--input-type=module', '--eval', build], { stdio: 'inherit' })
}
