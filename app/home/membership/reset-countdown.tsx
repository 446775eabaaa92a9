import { useRef, useState } from 'react'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { clockText } from '../../common/date-time.ts'
import { useActivePolling } from '../../elements/polling/active-polling.ts'
import { serviceNow } from '../../platform/service-clock.ts'
import { useContainer } from '../../state/container/use-provider.ts'

/** How long the service may take to reset the traffic. */
const resetDelayMs = 30_000

/** The time until the traffic is reset. Shortly after that, the account is refreshed once. */
export function PlatformResetCountdown({ resetAt }: { resetAt: Date }) {
  const { notifier } = useContainer()
  const reset = resetAt.getTime()
  const [now, setNow] = useState(serviceNow)
  const refreshedFor = useRef<number>(undefined)
  const tick = async (stop: () => void) => {
    setNow(serviceNow())
    if (serviceNow() < reset + resetDelayMs) return
    stop()
    if (refreshedFor.current === reset) return
    refreshedFor.current = reset
    await notifier(platformAccountProvider).refresh()
  }
  useActivePolling('reset countdown', tick, reset)

  const seconds = Math.max(0, (reset - now) / 1000)
  return <span role="timer">{clockText(seconds / 3600, (seconds / 60) % 60, seconds % 60)}</span>
}
