/*
 * Defines the stored choices for how proxies are shown, and reads values saved under former names.
 * Each choice is an enumeration with a default; the icon style and card type go through
 * `forgiving`, which also translates old names. That helper has to stay a hoisted function
 * declaration, because the record calls it while the module loads, before its definition is
 * reached.
 */
import {
  boolean,
  type Enumeration,
  Kind,
  type KindWithDefault,
  oneOf,
  type ValueOf,
} from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'

export const ProxiesType = oneOf(['tab', 'list'])
export type ProxiesType = ValueOf<typeof ProxiesType>

export const ProxiesSortType = oneOf(['none', 'delay', 'name'])
export type ProxiesSortType = ValueOf<typeof ProxiesSortType>

export const ProxiesLayout = oneOf(['loose', 'standard', 'tight'])
export type ProxiesLayout = ValueOf<typeof ProxiesLayout>

export const ProxiesIconStyle = oneOf(['filled', 'plain', 'hidden'])
export type ProxiesIconStyle = ValueOf<typeof ProxiesIconStyle>

export const ProxyCardType = oneOf(['loose', 'standard', 'compact'])
export type ProxyCardType = ValueOf<typeof ProxyCardType>

/** How the proxies of a profile are laid out. */
export const ProxiesStyleProps = record({
  type: ProxiesType.or('list'),
  sortType: ProxiesSortType.or('none'),
  layout: ProxiesLayout.or('standard'),
  iconStyle: forgiving(ProxiesIconStyle, 'filled', { icon: 'plain', none: 'hidden' }),
  cardType: forgiving(ProxyCardType, 'standard', { expand: 'loose', min: 'compact' }),
  hideTimeoutProxies: boolean.or(false),
})
export interface ProxiesStyleProps extends ValueOf<typeof ProxiesStyleProps> {}

/** Also reads names of older versions. Any other value reads as the default. */
function forgiving<Name extends string>(
  kind: Enumeration<Name>,
  usual: NoInfer<Name>,
  formerNames: Record<string, NoInfer<Name>>,
): KindWithDefault<Name> {
  // Maps each accepted JSON value to a current name. For the icon style, "plain" gives "plain",
  // the former "icon" also gives "plain", and "none" gives "hidden". The keys are `unknown` so
  // that a number, null or object can be looked up without a type check and simply misses.
  const names = new Map<unknown, Name>([
    ...kind.names.map((name) => [name, name] as const),
    ...Object.entries(formerNames),
  ])
  // Reading never fails, since a miss gives the default. Writing uses the enumeration's own
  // conversion, so former names are read but not written back.
  return new Kind((json) => names.get(json) ?? usual, kind.toJson).or(usual)
}
