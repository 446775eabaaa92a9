// Reading stored documents with the description of their records, beside doing it by hand.

import { commonPrint } from '../app/common/log/log.ts'
import { preparePasswords } from '../app/common/machine/stored-password.ts'
import { type Json, parseJson, stringifyJson } from '../app/common/records/json.ts'
import { listOf, mapOf, string } from '../app/common/records/kind.ts'
import { record } from '../app/common/records/record.ts'
import { salvaging } from '../app/common/records/salvage.ts'
import { Rule } from '../app/core/rules/rule.ts'
import { Config, realFromJson } from '../app/settings/config.ts'
import { median } from './measuring/figures.ts'

await preparePasswords({ passwordMask: async () => new Uint8Array(16) })

/**
 * Written once, outside the timing; both ways then read this same text.
 */
const settings = stringifyJson(Config.toJson(realFromJson(undefined)))
compare('The settings document', 500, {
  'by hand': () => settingsByHand(JSON.parse(settings)),
  // Each way includes its own parser, so the comparison covers the whole path from text to
  // settings.
  described: () => Config.fromJson(parseJson(settings)),
})

/**
 * The ids lie far above 2^53, beyond which a plain number can't hold every integer.
 */
const rules = Array.from({ length: 75_000 }, (_, index) => ({
  ...Rule.defaults,
  id: 395083417802248193n + BigInt(index),
  ruleAction: 'DOMAIN_SUFFIX' as const,
  content: `host-${index}.example.com`,
  ruleTarget: 'Tokyo',
}))
const rulesText = stringifyJson(rules.map(Rule.toJson))
// `JSON.parse` reads the ids as doubles, which are 64 apart at this size: the first id, ending in
// 193, becomes one ending in 192. The way by hand is therefore a measure of speed, not an equal
// replacement.
compare('75,000 rules with their ids', 1, {
  'by hand, ids rounded': () => JSON.parse(rulesText).map(ruleByHand),
  described: () => listOf(Rule).fromJson(parseJson(rulesText)),
})

// Whatever the reads below report through this log is dropped, so that printing takes no part in
// the times.
commonPrint.log = () => {}
const Names = salvaging('names', record({ names: listOf(string) }))
const names: Json[] = Array.from({ length: 20_000 }, (_, index) => `name ${index}`)
/**
 * `with` returns a copy, so `names` stays intact. The copy has a number where the description asks
 * for a string, three quarters of the way through.
 */
const damaged = names.with(15_000, 5)
compare('20,000 names', 5, {
  intact: () => Names.fromJson({ names }),
  'one of them damaged': () => Names.fromJson({ names: damaged }),
})

const Hosts = salvaging('hosts', record({ hosts: mapOf(string) }))
const byName = (addresses: readonly Json[]) =>
  Object.fromEntries(addresses.map((address, index) => [`host ${index}`, address]))
/**
 * The same values under the keys "host 0" to "host 19999"; in the second object "host 15000" holds
 * the number.
 */
const [hosts, damagedHosts] = [byName(names), byName(damaged)]
compare('20,000 addresses by name', 1, {
  intact: () => Hosts.fromJson({ hosts }),
  'one of them damaged': () => Hosts.fromJson({ hosts: damagedHosts }),
})

/** Measures by turns, so that other load on the machine affects all alike. */
function compare(title: string, repetitions: number, ways: Record<string, () => unknown>): void {
  // A Map keeps the order of insertion, so the first way that a caller lists is also the first one
  // reported.
  const times = new Map(Object.keys(ways).map((name) => [name, [] as number[]]))
  for (let round = 0; round < 30; round++) {
    for (const [name, run] of Object.entries(ways)) {
      const start = performance.now()
      for (let repetition = 0; repetition < repetitions; repetition++) run()
      // Stores the time of a single run. More repetitions make a short task long enough for the
      // clock, without changing the unit of the result.
      times.get(name)?.push((performance.now() - start) / repetitions)
    }
  }
  console.log(title)
  let plain: number | undefined
  for (const [name, all] of times) {
    const time = median(all)
    // Only the first way sets the base. With medians of 2 ms and 5 ms, the lines end in "1.0
    // times" and "2.5 times".
    plain ??= time
    console.log(`  ${name.padEnd(22)}${time.toFixed(3)} ms, ${(time / plain).toFixed(1)} times`)
  }
}

/**
 * Copies the fields without checking them. `profileId` may be null but not absent, since
 * `BigInt(undefined)` throws.
 */
function ruleByHand(json: any): unknown {
  return {
    id: BigInt(json.id),
    profileId: json.profileId === null ? null : BigInt(json.profileId),
    ruleAction: json.ruleAction,
    content: json.content,
    ruleTarget: json.ruleTarget,
    ruleProvider: json.ruleProvider,
    subRule: json.subRule,
    noResolve: json.noResolve,
    src: json.src,
    order: json.order,
  }
}

/**
 * Does the conversions without any checks: lists become sets, objects become maps, and the dashed
 * keys of the core's part get their names in code. `rest` is spread first, so that the converted
 * `hotKeyActions` replaces the raw one. A document without one of the converted objects may throw
 * here, as no defaults are filled in.
 */
function settingsByHand(json: any): unknown {
  const { appSettingProps, patchClashConfig: core, windowGeometry, ...rest } = json
  return {
    ...rest,
    hotKeyActions: json.hotKeyActions.map((action: any) => ({
      ...action,
      modifiers: new Set(action.modifiers),
    })),
    appSettingProps: {
      ...appSettingProps,
      tableColumnWidths: new Map(Object.entries(appSettingProps.tableColumnWidths)),
      recordGroupings: new Map(Object.entries(appSettingProps.recordGroupings)),
    },
    windowProps: windowGeometry,
    patchClashConfig: {
      mixedPort: core['mixed-port'],
      allowLan: core['allow-lan'],
      mode: core.mode,
      logLevel: core['log-level'],
      ipv6: core.ipv6,
      findProcessMode: core['find-process-mode'],
      tcpConcurrent: core['tcp-concurrent'],
      unifiedDelay: core['unified-delay'],
      testUrl: core['test-url'],
      geodataLoader: core['geodata-loader'],
      geoAutoUpdate: core['geo-auto-update'],
      geoUpdateInterval: core['geo-update-interval'],
      geoxUrl: new Map(Object.entries(core['geox-url'])),
      globalUa: core['global-ua'],
      externalController: core['external-controller'] === '' ? 'close' : 'open',
      secret: core.secret,
      generalOverrideKeys: new Set(core['general-override-keys']),
      tun: { ...core.tun, others: new Map() },
      tunOverrideKeys: new Set(core['tun-override-keys']),
      dns: { ...core.dns, others: new Map() },
      dnsOverrideKeys: new Set(core['dns-override-keys']),
      others: new Map(),
    },
  }
}
