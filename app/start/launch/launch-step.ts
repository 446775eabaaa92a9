import { hold } from '../../state/container/provide.ts'

/** The steps of the launch that a person is shown, in their order. */
const launchSteps = ['core', 'account', 'setup', 'lineTest'] as const
export type LaunchStep = (typeof launchSteps)[number]

/** Null when none is running. */
export const currentLaunchStepProvider = hold<LaunchStep | null>(null)
