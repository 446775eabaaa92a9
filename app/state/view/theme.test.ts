/*
 * Checks the order in which brightness and seed colour are chosen: the person's setting first,
 * then the system's value, and the accent colour where the system has no seed for that brightness.
 * Each row overrides the settings and the system's values in a container of its own.
 */
import { expect, test } from 'vitest'
import { seededColorScheme } from '../../../kit/color/color-scheme.ts'
import { ThemeProps } from '../../settings/theme-props.ts'
import { override, StateContainer } from '../container/container.ts'
import { themeSettingProvider } from '../settings.ts'
import {
  currentBrightnessProvider,
  dynamicColorProvider,
  genColorSchemeProvider,
  systemBrightnessProvider,
} from './theme.ts'

/**
 * Three different colours, so that a scheme made from the wrong seed can't equal the expected one.
 */
const [chosen, accentColor, darkSeed] = [0xff007aff, 0xffcb30e0, 0xff34c759]

test.each([
  [{}, 'dark', darkSeed],
  [{ themeMode: 'light' }, 'light', accentColor],
  [{ primaryColor: chosen }, 'dark', chosen],
] as const)(
  'with %j the app is %s, and takes its colours from the right seed',
  (props, brightness, seed) => {
    // With `lightSeed` null, the light row falls back to `accentColor`, while the dark row without
    // a `primaryColor` takes `darkSeed`.
    const state = new StateContainer([
      override(themeSettingProvider, { ...ThemeProps.defaults, ...props }),
      override(systemBrightnessProvider, 'dark'),
      override(dynamicColorProvider, { accentColor, darkSeed, lightSeed: null }),
    ])
    expect(state.read(currentBrightnessProvider)).toBe(brightness)
    expect(state.read(genColorSchemeProvider(brightness))).toEqual(
      seededColorScheme(brightness, seed),
    )
    state.dispose()
  },
)
