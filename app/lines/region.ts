/** The country codes of each region. */
const countries = {
  eastAsia: 'CN HK JP KP KR MN MO TW',
  southeastAsia: 'BN ID KH LA MM MY PH SG TH TL VN',
  southAsia: 'AF BD BT IN LK MV NP PK',
  centralAsia: 'KG KZ TJ TM UZ',
  middleEast: 'AE AM AZ BH GE IL IQ IR JO KW LB OM PS QA SA SY TR YE',
  europe:
    'AD AL AT AX BA BE BG BY CH CY CZ DE DK EE ES FI FO FR GB GG GI GR HR HU IE IM IS IT JE LI LT LU LV MC MD ME MK MT NL NO PL PT RO RS RU SE SI SJ SK SM UA VA XK',
  northAmerica:
    'AG AI AW BB BL BM BQ BS BZ CA CR CU CW DM DO GD GL GP GT HN HT JM KN KY LC MF MQ MS MX NI PA PM PR SV SX TC TT US VC VG VI',
  southAmerica: 'AR BO BR CL CO EC FK GF GY PE PY SR UY VE',
  oceania: 'AS AU CK FJ FM GU KI MH MP NC NF NR NU NZ PF PG PN PW SB TK TO TV UM VU WF WS',
  africa:
    'AO BF BI BJ BW CD CF CG CI CM CV DJ DZ EG EH ER ET GA GH GM GN GQ GW KE KM LR LS LY MA MG ML MR MU MW MZ NA NE NG RE RW SC SD SH SL SN SO SS ST SZ TD TG TN TZ UG YT ZA ZM ZW',
}

/** The region of a line's country. */
export type LineRegion = keyof typeof countries | 'other'

/** The regions in the order of the filter. */
export const lineRegions = [...(Object.keys(countries) as LineRegion[]), 'other'] as const

const regions = new Map(
  Object.entries(countries).flatMap(([region, codes]) =>
    codes.split(' ').map((code) => [code, region as LineRegion]),
  ),
)

/** Returns the region for an upper-case country code. */
export const lineRegionOf = (code: string): LineRegion => regions.get(code) ?? 'other'
