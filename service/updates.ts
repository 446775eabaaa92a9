import { programme } from './programme.ts'

interface Release {
  readonly version: string
  readonly notes: string
  /** Whether the app refuses to go on without this update. */
  readonly isRequired: boolean
}

/** The app's own releases. There is no newer one until a test publishes one, which can't be downloaded. */
export const updatesProgramme = programme(({ origins }) => {
  let latest: Release | undefined
  const describe = ({ version, notes }: Release, asked: URLSearchParams) => ({
    ...Object.fromEntries(asked),
    version,
    build_number: 1,
    release_notes: notes,
    filename: `torvane-${version}`,
    sha256: '0'.repeat(64),
    download_url: `${origins.website}/releases/${version}`,
  })
  return {
    publish: (release: Release) => void (latest = release),
    operations: {
      'GET client/app/checkUpdate': ({ query }) => ({
        release: latest ? describe(latest, query) : null,
        force_update: latest?.isRequired ?? false,
      }),
    },
  }
})
