import { useState } from 'react'
import { useProvider } from '../../state/container/use-provider.ts'
import { platformAccountProvider } from './signed-in.ts'

/** Whether the person is still signed in as they were when the page was opened. */
export function useSameAccount(): boolean {
  const session = useProvider(platformAccountProvider, (account) => account.session)
  const [opened] = useState(session)
  return session !== null && session === opened
}
