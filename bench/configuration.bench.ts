// The build of a large profile's configuration: its time, beside parsing and writing the file, and the page's pauses.

import { createServer } from 'vite'
import { parse, stringify } from 'yaml'
import { makeRealProfile } from '../app/core/configuration/make-real-profile.ts'
import { stateOf } from '../app/core/configuration/testing/state-of.ts'
import { launchChromium } from '../tools/chromium.ts'
import type { ConfigurationPage } from './configuration.page.ts'
import { median, round } from './measuring/figures.ts'

/**
 * The padding keeps the last part of the uuid at 12 digits: index 7 ends in 000000000007.
 */
const proxies = Array.from({ length: 5000 }, (_, index) => ({
  name: `🇭🇰 Hong Kong ${index}`,
  type: 'vless',
  server: `node${index}.example.com`,
  port: 443,
  uuid: `5783a3e7-e373-51cd-8642-${String(index).padStart(12, '0')}`,
  network: 'ws',
  tls: true,
  'ws-opts': { path: '/ws', headers: { Host: 'cdn.example.com' } },
}))
/**
 * Each group starts 80 proxies after the one before it, so neighbours share 920 names. The last
 * starts at 3920 and ends before 4920, so none runs past the 5000 proxies and each has its full
 * 1000.
 */
const groups = Array.from({ length: 50 }, (_, index) => ({
  name: `Group ${index}`,
  type: 'select',
  proxies: proxies.slice(index * 80, index * 80 + 1000).map(({ name }) => name),
}))
const rules = Array.from(
  { length: 50_000 },
  (_, index) => `DOMAIN-SUFFIX,site${index}.example.com,Group ${index % 50}`,
)
/**
 * MATCH takes whatever is left, so it comes last. It makes the number of rules 50,001, as in the
 * counts below.
 */
const profile = { proxies, 'proxy-groups': groups, rules: [...rules, 'MATCH,Group 0'] }
const file = stringify(profile)
const json = JSON.stringify(profile)

/**
 * The base has no rules in its config, only their number, since here the core has read the profile
 * itself.
 */
const { rules: _, ...config } = profile
const counts = { 'proxy-count': 5000, 'group-count': 50, 'rule-count': 50_001 }
const base = { config, digest: '', 'match-rules': [], 'fallback-target': 'Group 0', ...counts }
/**
 * The id is the same as in the reply that buildOver fakes, which names a file with this answer as
 * its content.
 */
const baseAnswer = JSON.stringify({ id: '1', result: base })

/**
 * This is a single run, warm-up included, while the two below it take the fastest of ten.
 */
const plain = measure(1, () => stringify(parse(file)))
const inJson = measure(10, () => JSON.stringify(JSON.parse(json)))
const build = measure(10, () => makeRealProfile(stateOf(profile)))
console.table({
  'the file parsed and written': { milliseconds: plain },
  'the same in JSON': { milliseconds: inJson },
  'the configuration built': { milliseconds: build, 'ratio to the file': round(build / plain) },
})

const server = await createServer({ server: { host: '127.0.0.1' }, logLevel: 'error' })
await using browser = await launchChromium()
try {
  await server.listen()
  const page = await browser.newPage()
  // A plain file gives the page the origin of the server without starting the app, and the import
  // below then resolves against that origin.
  await page.goto(`${server.resolvedUrls?.local[0]}package.json`)
  // The cast keeps TypeScript from resolving the path. The module puts its functions on
  // globalThis, where the calls below find them.
  await page.evaluate(() => import('/bench/configuration.page.ts' as string))
  const longest = {
    'nothing at all': [] as number[],
    'the build': [] as number[],
    'the build of an upper part': [] as number[],
  }
  // The three tasks take turns, and the idle one shows how long the page pauses without any work.
  for (let turn = 0; turn < 10; turn++) {
    longest['nothing at all'].push(
      await page.evaluate(() => (globalThis as unknown as ConfigurationPage).wait()),
    )
    longest['the build'].push(
      await page.evaluate((text) => (globalThis as unknown as ConfigurationPage).build(text), json),
    )
    longest['the build of an upper part'].push(
      await page.evaluate(
        (text) => (globalThis as unknown as ConfigurationPage).buildOver(text),
        baseAnswer,
      ),
    )
  }
  for (const [task, blocks] of Object.entries(longest))
    console.log(`The page stands still for ${round(median(blocks))} ms at most during ${task}.`)
} finally {
  // Vite's server would keep the process alive, so it is closed even after a failure.
  await server.close()
}

/** Milliseconds of the fastest run. */
function measure(runs: number, task: () => unknown): number {
  const times = Array.from({ length: runs }, () => {
    const start = performance.now()
    task()
    return performance.now() - start
  })
  // Other work on the machine can only add time, so the minimum is closest to the cost of the task
  // itself.
  return round(Math.min(...times))
}
