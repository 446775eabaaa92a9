import { execFileSync } from 'node:child_process'

/** Builds the page before the first walk of a run. In a process of its own, since a build changes `NODE_ENV`. */
export function setup(): void {
  const build = "await (await import('./tools/build-page.ts')).buildPage()"
  execFileSync(process.execPath, ['--input-type=module', '--eval', build], { stdio: 'inherit' })
}
