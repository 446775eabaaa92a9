import { createContext, use, useCallback, useRef, useSyncExternalStore } from 'react'
import { sameContent } from '../../common/records/same-content.ts'
import type { StateContainer } from './container.ts'
import type { Provider } from './provider.ts'

/** Provides the container to the components below it. */
export const StateContext = createContext<StateContainer | undefined>(undefined)

/** The value of a provider, or the part that `select` returns. The component is rendered again when that changes. */
export function useProvider<T, Part = T>(
  provider: Provider<T>,
  select: (value: T) => Part = (value) => value as unknown as Part,
): Part {
  const container = useContainer()
  const shown = useRef<Part>(undefined)
  const subscribe = useCallback(
    (changed: () => void) => container.element(provider).subscribe(changed),
    // A family returns a new provider object at each call, but with the same key.
    // oxlint-disable-next-line react-hooks/exhaustive-deps
    [container, provider.key],
  )
  return useSyncExternalStore(subscribe, () => {
    const part = select(container.read(provider))
    if (!sameContent(shown.current, part)) shown.current = part
    return shown.current as Part
  })
}

/** The container, for event handlers. */
export function useContainer(): StateContainer {
  const container = use(StateContext)
  if (!container) throw new Error('No state above this screen')
  return container
}
