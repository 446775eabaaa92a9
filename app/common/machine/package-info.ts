/** The version of the installed app. */
export interface PackageInfo {
  /** "1.2.0" */
  readonly version: string
  readonly buildNumber: string
}

/** The `User-Agent` header of the app's downloads. */
export const ua = ({ version }: PackageInfo): string =>
  `Meta/1.19.33 Torvane/v${version} Platform/android`
