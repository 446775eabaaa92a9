import { useRef, useState } from 'react'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { clockText } from '../../common/date-time.ts'
import { useActivePolling } from '../../elements/polling/active-polling.ts'
import { useContainer } from '../../state/container/use-provider.ts'

/** The service takes a moment to count from zero again, in milliseconds. */
const grace = 30_000

/** The time until the allowance is whole again. Soon after that, it asks once for the new figures. */
export function PlatformResetCountdown({ resetAt }: { resetAt: Date }) {
  const { notifier } = useContainer()
  const reset = resetAt.getTime()
  const [now, setNow] = useState(Date.now)
  const refreshedFor = useRef<number>(undefined)
  const tick = async (stop: () => void) => {
    setNow(Date.now())
    if (Date.now() < reset + grace) return
    stop()
    if (refreshedFor.current === reset) return
    refreshedFor.current = reset
    await notifier(platformAccountProvider).refresh()
  }
  useActivePolling('reset countdown', tick, reset)

  const seconds = Math.max(0, (reset - now) / 1000)
  return <span role="timer">{clockText(seconds / 3600, (seconds / 60) % 60, seconds % 60)}</span>
}
