import { hold } from '../../state/container/provide.ts'

/** The steps that the launch screen shows, in order. */
const launchSteps = ['core', 'account', 'setup', 'lineTest'] as const
export type LaunchStep = (typeof launchSteps)[number]

/** The running step; null without one. */
export const currentLaunchStepProvider = hold<LaunchStep | null>(null)
