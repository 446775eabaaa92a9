/*
 * Maps the names that the app uses for periods, steps, pages and modes to texts in the language of
 * the caller. The functions made by `labels` hold only text keys and look them up in the `texts`
 * they are given, so they keep no language themselves. The compiler takes the members from each
 * table and accepts only keys of texts without arguments. The last two functions add a rule for
 * values that no table covers.
 */
import type { AppLocalizations, PlainTextKey } from './app-localizations.ts'
import { supportedLocales } from './locales.ts'

/** Creates a function that returns the text for each member of an enumeration. */
const labels =
  <Member extends string>(keys: Record<Member, PlainTextKey>) =>
  (member: Member, texts: AppLocalizations): string =>
    texts[keys[member]]

/** How the store names a billing period. */
export const planPeriodLabel = labels({
  month: 'storePeriodMonth',
  quarter: 'storePeriodQuarter',
  halfYear: 'storePeriodHalfYear',
  year: 'storePeriodYear',
  twoYear: 'storePeriodTwoYear',
  threeYear: 'storePeriodThreeYear',
  onetime: 'storePeriodOnetime',
  resetTraffic: 'storePeriodResetTraffic',
})

/** How the sentences of the invitation programme name a billing period. */
export const planPeriodInviteLabel = labels({
  month: 'invitePeriodMonth',
  quarter: 'invitePeriodQuarter',
  halfYear: 'invitePeriodHalfYear',
  year: 'invitePeriodYear',
  twoYear: 'invitePeriodTwoYear',
  threeYear: 'invitePeriodThreeYear',
  onetime: 'storePeriodOnetime',
  resetTraffic: 'storePeriodResetTraffic',
})

/**
 * For example, `signIn` leads to the key `platformSyncSignIn`, and the result is that entry of
 * `texts`.
 */
export const syncStepLabel = labels({
  session: 'platformSyncSession',
  signIn: 'platformSyncSignIn',
  account: 'platformSyncAccount',
  profile: 'platformSyncProfile',
  lines: 'platformSyncLines',
})

/**
 * `other` is a member like the rest and not a fallback at run time: a name outside the table would
 * give undefined.
 */
export const lineRegionLabel = labels({
  eastAsia: 'simpleRegionEastAsia',
  southeastAsia: 'simpleRegionSoutheastAsia',
  southAsia: 'simpleRegionSouthAsia',
  centralAsia: 'simpleRegionCentralAsia',
  middleEast: 'simpleRegionMiddleEast',
  europe: 'simpleRegionEurope',
  northAmerica: 'simpleRegionNorthAmerica',
  southAmerica: 'simpleRegionSouthAmerica',
  oceania: 'simpleRegionOceania',
  africa: 'simpleRegionAfrica',
  other: 'simpleRegionOther',
})

/**
 * Pages and texts happen to share their names here. The left side is the page and the right side
 * the text key, so renaming one doesn't rename the other.
 */
export const pageLabel = labels({
  simpleConnection: 'simpleConnection',
  simpleLines: 'simpleLines',
  simpleStore: 'simpleStore',
  simpleMe: 'simpleMe',
  dashboard: 'dashboard',
  proxies: 'proxies',
})

/**
 * `account` is also a step in `syncStepLabel`, but with another text, so the two tables can't be
 * merged.
 */
export const launchStepLabel = labels({
  core: 'launchStepCore',
  account: 'launchStepAccount',
  setup: 'launchStepSetup',
  lineTest: 'launchStepLineTest',
})

export const simpleModeLabel = labels({
  rule: 'simpleRule',
  global: 'simpleGlobal',
  direct: 'simpleDirect',
})

/**
 * `direct` has its own text here, different from the one in `simpleModeLabel`.
 */
export const domainRouteLabel = labels({
  direct: 'direct',
  proxy: 'domainRoutingCurrentLine',
})

export const themeModeLabel = labels({
  system: 'auto',
  light: 'light',
  dark: 'dark',
})

/**
 * Not exported, because it takes supported locales only; `localeLabel` checks that first. The
 * names come from `texts`, so they are in the language of the app: with English texts, `zh_CN` is
 * "Simplified Chinese".
 */
const languageLabel = labels({
  en: 'en',
  es: 'es',
  fr: 'fr',
  ja: 'ja',
  ko: 'ko',
  ru: 'ru',
  zh_CN: 'zhCN',
})

/** The name of a supported language. Any other stored locale is shown unchanged. */
export function localeLabel(locale: string, texts: AppLocalizations): string {
  // Only an exact match counts, so `en_GB` isn't taken for `en` and is shown as it is. `find` also
  // gives the compiler the narrower type that `languageLabel` asks for.
  const supported = supportedLocales.find((name) => name === locale)
  return supported ? languageLabel(supported, texts) : locale
}

/** The text for a failed delay test, which has a delay below 1. */
export function delayFailureText(delay: number, texts: AppLocalizations): string {
  // Only -1 means a timeout; 0 and -2 give the general failure. The range isn't checked, so a
  // successful delay of 120 would be called failed as well.
  return delay === -1 ? texts.timeout : texts.delayFailed
}
