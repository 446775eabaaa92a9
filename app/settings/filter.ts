/*
 * Defines a named pattern for proxy names and the patterns that the app settings start with.
 */
import { string, type ValueOf } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'

/** A filter for proxies by name. */
export const Filter = record({
  label: string,
  /** A regular expression. A leading "(?i)" ignores case. */
  regex: string,
})
export interface Filter extends ValueOf<typeof Filter> {}

/**
 * String.raw keeps the backslashes of \s for the expression. The look-arounds keep short codes
 * from matching inside words: "US 01" fits the United States, but "Russia" doesn't, as a letter
 * stands before its "us". JavaScript's RegExp rejects a leading "(?i)", so it must be taken off
 * and turned into the "i" flag before compiling.
 */
export const defaultFilters: readonly Filter[] = [
  { label: 'Hong Kong', regex: String.raw`(?i)🇭🇰|港|(?<![a-z])hk(?![a-z])|hong\s*kong` },
  {
    label: 'Taiwan',
    regex: String.raw`(?i)🇹🇼|台湾|台灣|台北|新北|彰化|(?<![a-z])tw(?![a-z])|taiwan`,
  },
  {
    label: 'Japan',
    regex: String.raw`(?i)🇯🇵|日本|东京|東京|大阪|埼玉|(?<![a-z])jp(?![a-z])|japan|tokyo|osaka`,
  },
  {
    label: 'Singapore',
    regex: String.raw`(?i)🇸🇬|新加坡|狮城|獅城|(?<![a-z])sg(?![a-z])|singapore`,
  },
  {
    label: 'United States',
    regex: String.raw`(?i)🇺🇸|美国|美國|美西|美东|美東|洛杉矶|圣何塞|西雅图|硅谷|纽约|(?<![a-z])usa?(?![a-z])|united\s*states`,
  },
  {
    label: 'South Korea',
    regex: String.raw`(?i)🇰🇷|韩国|韓國|首尔|首爾|(?<![a-z])kr(?![a-z])|korea|seoul`,
  },
  {
    label: 'United Kingdom',
    regex: String.raw`(?i)🇬🇧|英国|英國|伦敦|倫敦|(?<![a-z])(uk|gb)(?![a-z])|united\s*kingdom|britain|london`,
  },
  {
    label: 'Remaining Traffic',
    regex: String.raw`(?i)剩余|剩餘|已用|流量\s*[:：]|traffic|remaining`,
  },
  { label: 'Expiry Date', regex: String.raw`(?i)到期|过期|過期|有效期|expir` },
  { label: 'Traffic Reset', regex: String.raw`(?i)重置|reset` },
  {
    label: 'Website & Notices',
    regex: String.raw`(?i)官网|官網|网址|網址|域名|公告|套餐|客服|群组|群組|频道|頻道|website|telegram|(?<![a-z])tg(?![a-z])`,
  },
]
