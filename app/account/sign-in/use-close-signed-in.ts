import { useEffect } from 'react'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { useProvider } from '../../state/container/use-provider.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { busy } from '../session/state.ts'

/** Closes the page once the person is signed in, even through the sign-in page of another tab. */
export function useCloseSignedIn({ unless }: { unless: boolean }): void {
  const { route } = useRoute()
  const isSignedIn = useProvider(
    platformAccountProvider,
    (account) => account.session !== null && !busy(account),
  )
  useEffect(() => {
    if (isSignedIn && !unless) route.close(true)
  }, [isSignedIn, unless, route])
}
