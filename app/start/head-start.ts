// The page's first script. It connects to the host while the browser is still loading the scripts of the screens.
import { connectDevice } from '../../device/client.ts'
import { isTakingOver } from './failure/take-over.ts'
import { readStored } from './stored.ts'

export const connecting = connectDevice({ takeOver: isTakingOver() })
export const reading = connecting.then(({ device }) => readStored(device))
// `main.tsx` awaits this promise later, and shows the failure.
reading.catch(() => {})
