import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import type { Device } from '../../device/device.ts'
import { createDevice, type DeviceOptions } from '../device.ts'

/** A device over the host's own objects in a fresh data folder, both gone when the running test has finished. */
export function testDevice(options: Partial<DeviceOptions> = {}): Device {
  const dataFolder = temporaryFolder()
  const cleanUp = testCleanUp()
  return createDevice({ dataFolder, cleanUp, exit: () => {}, ...options })
}

/** What is registered with it ends when the running test has finished. */
export function testCleanUp(): AsyncDisposableStack {
  const cleanUp = new AsyncDisposableStack()
  onTestFinished(() => cleanUp.disposeAsync())
  return cleanUp
}

/** Lets a host take the folder for its own, also with the files that a test puts there. */
export function asDataFolder(folder: string): string {
  writeFileSync(join(folder, 'host.lock'), '')
  return folder
}

/** A fresh folder that is gone when the running test has finished. */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'torvane-test-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
  return folder
}
