import { useState } from 'react'
import { useProvider } from '../../state/container/use-provider.ts'
import { sessionProvider } from './signed-in.ts'

/** Whether the person is still signed in as they were when the page was opened. */
export function useSameAccount(): boolean {
  const session = useProvider(sessionProvider)
  const [opened] = useState(session)
  return session !== null && session === opened
}
