/** The installed app. */
export interface PackageInfo {
  /** "1.2.0" */
  readonly version: string
  readonly buildNumber: string
}

/** What the app calls itself when it downloads. */
export const ua = ({ version }: PackageInfo): string =>
  `Meta/1.19.33 Torvane/v${version} Platform/android`
