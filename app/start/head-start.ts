// The first thing that runs in the page, while the browser is still reading the scripts of the screens.
import { connectDevice } from '../../device/client.ts'
import { isTakingOver } from './failure/take-over.ts'
import { readStored } from './stored.ts'

export const connecting = connectDevice({ takeOver: isTakingOver() })
export const reading = connecting.then(({ device }) => readStored(device))
// Whoever comes for it later shows the failure.
reading.catch(() => {})
