/**
 * Tells a delay test that still waits from one that runs.
 */
export type DelayTestPhase = 'queued' | 'running'
