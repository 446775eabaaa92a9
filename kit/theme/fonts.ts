import { type TargetPlatform, targetPlatform } from './platform.ts'

/** The platform's own font and its fallbacks. */
export function systemFontOf(platform: TargetPlatform): { family: string; fallback: string[] } {
  return systemFonts[platform]
}

const systemFonts: Record<TargetPlatform, { family: string; fallback: string[] }> = {
  android: { family: 'Roboto', fallback: [] },
  ios: { family: 'system-ui', fallback: [] },
  macos: { family: 'system-ui', fallback: [] },
  windows: { family: 'Segoe UI', fallback: [] },
  linux: {
    family: 'Roboto',
    fallback: ['Ubuntu', 'Cantarell', 'DejaVu Sans', 'Liberation Sans', 'Arial'],
  },
}

/**
 * The fonts that step in for characters the first one lacks. Chinese, Japanese and Korean share characters that each
 * writes differently: the first of these languages that the person reads decides.
 */
export function appFontFamilyFallback(
  fontFamily: string | undefined,
  locales: readonly string[],
  platform = targetPlatform(),
): string[] {
  const system = systemFontOf(platform)
  return [
    ...(fontFamily ? [system.family] : []),
    ...system.fallback,
    ...(hanFonts[platform]?.[hanVariantOf(locales)] ?? []),
  ]
}

type HanVariant = 'simplified' | 'traditional' | 'japanese' | 'korean'

const hanFonts: Partial<Record<TargetPlatform, Record<HanVariant, string[]>>> = {
  windows: {
    simplified: ['Microsoft YaHei UI'],
    traditional: ['Microsoft JhengHei UI'],
    japanese: ['Yu Gothic UI', 'Meiryo UI'],
    korean: ['Malgun Gothic'],
  },
  macos: {
    simplified: ['PingFang SC'],
    traditional: ['PingFang TC'],
    japanese: ['Hiragino Sans'],
    korean: ['Apple SD Gothic Neo'],
  },
  linux: {
    simplified: ['Noto Sans CJK SC', 'Noto Sans SC', 'Source Han Sans SC', 'WenQuanYi Micro Hei'],
    traditional: ['Noto Sans CJK TC', 'Noto Sans TC', 'Source Han Sans TC'],
    japanese: ['Noto Sans CJK JP', 'Noto Sans JP', 'Source Han Sans'],
    korean: ['Noto Sans CJK KR', 'Noto Sans KR', 'Source Han Sans K'],
  },
}

function hanVariantOf(locales: readonly string[]): HanVariant {
  for (const locale of locales) {
    // Not by `Intl.Locale`, which refuses what some browsers report, such as "en-US@posix".
    const [language, ...rest] = locale.toLowerCase().split(/[^a-z\d]/)
    if (language === 'ja') return 'japanese'
    if (language === 'ko') return 'korean'
    if (language !== 'zh') continue
    const traditional =
      !rest.includes('hans') && rest.some((part) => /^(hant|tw|hk|mo)$/.test(part))
    return traditional ? 'traditional' : 'simplified'
  }
  return 'simplified'
}
