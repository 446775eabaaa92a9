// Fails when an earlier run left anything half-written in the data folders, then writes there until it is killed.
import { join } from 'node:path'
import { createDevice } from '../device.ts'

const length = 100_000

async function openAndWrite(dataFolder: string) {
  const cleanUp = new AsyncDisposableStack()
  const { files, preferences, keys } = createDevice({ dataFolder, cleanUp, exit: () => {} })
  const file = join(dataFolder, 'config.yaml')
  const found = await Promise.all([
    preferences.getText('config'),
    keys.read('session'),
    files.readText(file),
  ])
  for (const text of found) {
    if (text !== undefined && text !== text.charAt(0).repeat(length))
      throw new Error('Half-written')
  }
  return async (round: number) => {
    const text = String(round % 10).repeat(length)
    await Promise.all([
      preferences.setText('config', text),
      keys.write('session', text),
      files.writeAtomically(file, text),
    ])
  }
}

const writers = await Promise.all(process.argv.slice(2).map(openAndWrite))
// After so many rounds all files have content, and each writer is at another step of a write.
let roundsToTell = writers.length + Math.floor(Math.random() * writers.length)
for (const write of writers) {
  void (async () => {
    for (let round = 0; ; round++) {
      await write(round)
      if (--roundsToTell === 0) process.send?.('writing')
    }
  })()
}
