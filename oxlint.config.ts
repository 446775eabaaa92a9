/*
 * Sets the lint rules, chiefly which folder may import from which. Small helpers turn folder names
 * into patterns for import paths, and the overrides apply these by folder.
 */
import { defineConfig } from 'oxlint'

/** The rooms of the app, lowest first. A room imports only from rooms before it. */
const rooms = [
  'common',
  'settings',
  'core',
  'texts',
  'database',
  'state',
  'elements',
  'profiles',
  'lines',
  'connection',
  'updates',
  'platform',
  'web',
  'account',
  'support',
  'store',
  'options',
  'invite',
  'agent',
  'notices',
  'home',
  'start',
]

/**
 * Matches Node's built-in modules, and paths that climb at least once before entering one of the
 * places: `../../host/x`, but not `./host/x`.
 */
const outside = (places: string, message: string) => ({
  regex: `^(node:|(\\.\\./)+(${places})/)`,
  message,
})
/**
 * Each call sets the same rule, and for a file that several overrides match, the last one's
 * patterns replace the others. One call must therefore hold all the patterns its files need.
 */
const forbidImports = (...patterns: { regex: string; message: string }[]) => ({
  'no-restricted-imports': ['error', { patterns }] as ['error', object],
})

const pageReachesMachineThroughDevice = outside(
  'host|service|tools',
  'The page reaches the machine through device/ and through nothing else.',
)
const machineKnowsNoPage = {
  regex: '^(\\.\\./)+(app|kit)/',
  message: 'The machine serves device/; it knows nothing of the page.',
}
/**
 * Types are gone at run time and load nothing, so they may still come from the module itself.
 */
const httpStartsSlowly = {
  regex: '^node:http$',
  allowTypeImports: true,
  message: 'Take it from host/http/node-http.ts, which starts more quickly.',
}

/** The current time has one way to be asked for each question (see "Clocks" in ARCHITECTURE.md). */
const askTheRightClock = {
  object: 'Date',
  property: 'now',
  message:
    'How long ago: `performance.now()`. Is it over: `isOver` or `serviceNow`. A stored time: `isDue`. To store or show: `new Date()`.',
}

/**
 * The order of the overrides counts. Tests come last, so that `off` wins over the folder they lie
 * in. For `core`, third in `rooms`, the pattern names `texts` up to `start`. Nothing follows the
 * last room, and `none` keeps its group from being empty.
 */
export default defineConfig({
  plugins: ['typescript', 'import', 'unicorn', 'oxc', 'react', 'promise'],
  categories: { correctness: 'error' },
  options: { typeAware: true },
  ignorePatterns: ['dist', '.cache'],
  rules: {
    'import/no-cycle': 'error',
    'typescript/no-floating-promises': 'error',
    'typescript/no-misused-promises': 'error',
    'no-restricted-properties': ['error', askTheRightClock],
  },
  overrides: [
    {
      files: ['app/**', 'kit/**', 'device/**'],
      rules: {
        'no-restricted-globals': ['error', 'process', 'Buffer', 'global', 'fetch'],
        ...forbidImports(pageReachesMachineThroughDevice),
      },
    },
    {
      files: ['kit/**', 'device/**'],
      rules: forbidImports(
        outside('app|host|service|tools', 'This room stands below the app and beside the machine.'),
      ),
    },
    {
      files: ['host/**', 'service/**'],
      rules: forbidImports(machineKnowsNoPage, httpStartsSlowly),
    },
    ...rooms.map((room, index) => ({
      files: [`app/${room}/**`],
      rules: forbidImports(pageReachesMachineThroughDevice, {
        regex: `^(\\.\\./)+(${[...rooms.slice(index + 1), 'none'].join('|')})/`,
        message: `app/${room} stands below that room. Declare the question as a provider and let the higher room answer it.`,
      }),
    })),
    {
      // Tests run the app's logic against the host's own objects.
      files: ['**/*.test.ts', '**/*.test.tsx', '**/*.bench.ts', '**/testing/**'],
      rules: {
        'no-restricted-imports': 'off',
        'no-restricted-globals': 'off',
        'no-restricted-properties': 'off',
      },
    },
  ],
})
