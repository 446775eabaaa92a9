/*
 * Follows a choice of line through ProxiesAction: stored in the profile at once, sent to the core,
 * then confirmed or taken back. open() builds the state around one profile whose stored choice in
 * Main is Osaka. Tests with containerWithCore apply a configuration and compare the core's
 * selection with the stored one. Those with testContainer spy on the core's methods, to watch the
 * calls or to decide what is answered and when.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { fakeTimers } from '../../tools/testing/fake-timers.ts'
import type { ChangeProxyResult, ProxiesData } from '../core/bridge/method-params.ts'
import { Group, getGroup } from '../core/groups/group.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { lineKeysProvider } from '../profiles/account-answers.ts'
import { selectedMapProvider } from '../profiles/current-profile.ts'
import { normalProfile, type Profile } from '../profiles/profile.ts'
import { profilesProvider } from '../profiles/profiles.ts'
import { connectionControlProvider, startTimeProvider } from '../state/connection.ts'
import { type Override, override } from '../state/container/container.ts'
import { coreHandlerProvider, serviceProvider } from '../state/core.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { containerWithCore, setUpCore } from '../state/testing/container-with-core.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { groupsProvider } from './groups.ts'
import { proxiesActionProvider } from './proxies-action.ts'

afterEach(() => vi.restoreAllMocks())

const profile: Profile = {
  ...normalProfile({ label: 'Home' }),
  selectedMap: new Map([['Main', 'Osaka']]),
}
const select = (name: string, proxies: string[], type = 'select') => ({ name, type, proxies })

/** An app that is connected, with a person's profile. */
async function open(create = containerWithCore, overrides: Override[] = []) {
  const setRunning = vi.fn(async () => true)
  const state = await create([
    override(currentProfileIdProvider, profile.id),
    override(profilesProvider, [profile]),
    override(startTimeProvider, 1),
    override(connectionControlProvider, { applyProfileDebounce() {}, setRunning }),
    ...overrides,
  ])
  // Waits for the pending writes, since they run one after another.
  onTestFinished(() => state.notifier(profilesProvider).rewriteCustom(async () => undefined))
  const core = state.read(coreHandlerProvider)
  return {
    state,
    core,
    setRunning,
    actions: state.notifier(proxiesActionProvider),
    banner: vi.spyOn(state.read(dialogsProvider), 'showBanner').mockReturnValue(),
    // Reads the stored choice, which changes as soon as a line is chosen, whereas now() follows
    // the groups last loaded and lags until the next updateGroups.
    chosen: (group = 'Main') => state.read(selectedMapProvider).get(group),
    /** The selected member of the group in the core. */
    now: (group = 'Main') => getGroup(state.read(groupsProvider), group)?.now,
    /** Applies a profile with these lines and groups to the core. */
    apply: async (lines: string[], ...groups: object[]) => {
      const line = { type: 'socks5', server: '127.0.0.1', port: 1 }
      const configuration = {
        proxies: lines.map((name) => ({ ...line, name })),
        'proxy-groups': groups,
        rules: ['MATCH,Main'],
      }
      await setUpCore(state, configuration, state.read(selectedMapProvider))
      await state.notifier(proxiesActionProvider).updateGroups()
    },
  }
}

test('a selection outlives the core and an update of the profile', async () => {
  const { state, core, actions, apply, now, chosen } = await open()
  const lines = ['Tokyo', 'Osaka', 'Kyoto']
  await apply(lines, select('Main', lines))
  expect(now()).toBe('Osaka')
  expect(await actions.changeProxy('Main', 'Kyoto')).toBe(true)

  const service = state.read(serviceProvider)
  await service.shutdown()
  await service.init()
  await apply(lines, select('Main', lines))
  expect(now()).toBe('Kyoto')
  await apply(['New', ...lines], select('Main', ['New', ...lines]))
  expect([now(), chosen()]).toEqual(['Kyoto', 'Kyoto'])

  // As if the page had been closed before it could send the choice to the core.
  await core.changeProxy({ groupName: 'Main', proxyName: 'Tokyo' })
  // The first reload publishes Tokyo as the core's selection and only then selects the stored
  // Kyoto again. The second loads the groups with the repaired selection.
  await actions.updateGroups()
  await actions.updateGroups()
  expect([now(), chosen()]).toEqual(['Kyoto', 'Kyoto'])
})

test('puts every group on a line that can carry traffic, by its new name where it has one', async () => {
  const lineName = (_: bigint, group: string) => (group === 'Main' ? 'Osaka 2' : undefined)
  const keys = override(lineKeysProvider, { record() {}, lineName })
  const { apply, chosen, setRunning, banner } = await open(containerWithCore, [keys])
  await apply(
    ['Tokyo', 'Osaka 2'],
    select('Main', ['Tokyo', 'Osaka 2']),
    select('Video', ['DIRECT', 'Nowhere', 'Fast']),
    select('Nowhere', ['REJECT']),
    select('Fast', ['DIRECT', 'Tokyo'], 'url-test'),
    select('Spread', ['Tokyo', 'Osaka 2'], 'load-balance'),
  )
  // Main's stored Osaka is gone from its members, so lineName supplies Osaka 2. Video skips
  // DIRECT, then Nowhere, whose only member is REJECT, and takes Fast, which reaches Tokyo.
  // Nowhere has no usable member, and Fast and Spread aren't selectors, so nothing is stored for
  // them.
  expect(['Main', 'Video', 'Nowhere', 'Fast', 'Spread'].map(chosen)).toEqual([
    'Osaka 2',
    'Fast',
    undefined,
    undefined,
    undefined,
  ])
  expect(banner).not.toHaveBeenCalled()
  expect(setRunning).not.toHaveBeenCalled()

  // Main now has DIRECT alone, so #repairSelection finds no line and returns early. The single
  // disconnect comes from updateGroups, as simpleGroupsProvider is empty.
  await apply([], select('Main', ['DIRECT']))
  expect(setRunning.mock.calls).toEqual([[false]])
})

test('shows a choice at once, and sends the last one of a burst', async () => {
  const { core, actions, chosen, banner } = await open(testContainer)
  const send = vi.spyOn(core, 'changeProxy')
  send.mockResolvedValue({ message: 'Busy', changed: false })
  for (const name of ['Tokyo', 'Kyoto', 'DIRECT']) actions.changeProxyDebounce('Main', name)
  expect(chosen()).toBe('Kyoto')
  // Goes back to Osaka rather than Tokyo, since choices made before an answer share one taken
  // name, read from the profile at the first of them.
  await expect.poll(() => chosen()).toBe('Osaka')
  expect(send.mock.calls).toEqual([[{ groupName: 'Main', proxyName: 'Kyoto' }]])
  expect(banner).toHaveBeenCalledOnce()
})

test('keeps lines and a choice out of the profile that is chosen after them', async () => {
  const { state, core, actions } = await open(testContainer)
  const send = vi.spyOn(core, 'changeProxy')
  const other = normalProfile({ label: 'Other' })
  state.notifier(profilesProvider).put(other)
  state.notifier(groupsProvider).set([{ ...Group.defaults, type: 'Selector', name: 'Main' }])
  // Comes before the choice, so that the debounce gets a faked timer and can't run before the
  // profile changes.
  fakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  actions.changeProxyDebounce('Main', 'Tokyo')
  state.notifier(currentProfileIdProvider).set(other.id)
  expect(state.read(groupsProvider)).toEqual([])
  // The debounced callback comes due here, but the change of profile has cleared #choices, so it
  // returns without sending. Tokyo stays stored in the profile it was chosen in.
  await vi.advanceTimersByTimeAsync(600)
  expect(send).not.toHaveBeenCalled()
  expect(state.read(profilesProvider).map(({ selectedMap }) => [...selectedMap])).toEqual([
    [['Main', 'Tokyo']],
    [],
  ])
})

/**
 * An empty message counts as accepted, and changed being false skips the reset of connections.
 */
const taken = { message: '', changed: false }
const refused = { message: 'Busy', changed: false }

// Each row lists the answers in order of arrival, by index into Tokyo and Kyoto, then the final
// stored choice and both return values. In the third row Tokyo is accepted and becomes the name to
// return to, though its call yields false because Kyoto was chosen later. Kyoto's refusal then
// leads back to Tokyo.
test.each<[string, [choice: number, answer: ChangeProxyResult][], string, boolean[]]>([
  [
    'the last one is taken',
    [
      [0, refused],
      [1, taken],
    ],
    'Kyoto',
    [false, true],
  ],
  [
    'both are refused',
    [
      [0, refused],
      [1, refused],
    ],
    'Osaka',
    [false, false],
  ],
  [
    'the first one is taken',
    [
      [0, taken],
      [1, refused],
    ],
    'Tokyo',
    [false, false],
  ],
  [
    'the first answer comes late',
    [
      [1, taken],
      [0, refused],
    ],
    'Kyoto',
    [false, true],
  ],
])(
  'shows what the core has selected when two are chosen and %s',
  async (_, answers, expected, results) => {
    const { core, actions, chosen, banner } = await open(testContainer)
    // changeProxy reaches the core before its first pause, so both resolvers are here, in the
    // order of the calls, before an answer is given.
    const waiting: ((answer: ChangeProxyResult) => void)[] = []
    vi.spyOn(core, 'changeProxy').mockImplementation(
      () => new Promise((resolve) => waiting.push(resolve)),
    )
    const choices = ['Tokyo', 'Kyoto'].map((name) => actions.changeProxy('Main', name))
    for (const [choice, answer] of answers) {
      waiting[choice]?.(answer)
      await choices[choice]
    }
    expect(await Promise.all(choices)).toEqual(results)
    expect(chosen()).toBe(expected)
    // A refusal brings a banner only while its choice is still the latest, so a refused Tokyo
    // stays silent once Kyoto is chosen.
    expect(banner).toHaveBeenCalledTimes(expected === 'Kyoto' ? 0 : 1)
  },
)

test('leaves lines and connection alone while the core does not answer', async () => {
  const { state, core, actions, setRunning } = await open(testContainer)
  const list = vi.spyOn(core, 'getProxies')
  const Main = { name: 'Main', type: 'Selector', all: ['Osaka'], now: 'Osaka' }
  const Osaka = { name: 'Osaka', type: 'Vless' }
  const loaded: ProxiesData = { proxies: new Map(Object.entries({ Main, Osaka })), all: ['Main'] }
  list.mockResolvedValue(loaded)
  await actions.updateGroups()
  const groups = state.read(groupsProvider)
  expect(groups).toHaveLength(1)

  list.mockRejectedValue(new Error('Busy'))
  await actions.updateGroups()
  expect(state.read(groupsProvider)).toBe(groups)
  expect(setRunning).not.toHaveBeenCalled()

  const late = Promise.withResolvers<ProxiesData>()
  // The first reload waits while the later one finds no groups and disconnects. When the older
  // answer arrives, its number is below #shownReload, so it is dropped.
  list.mockReturnValueOnce(late.promise).mockResolvedValue({ proxies: new Map(), all: [] })
  const first = actions.updateGroups()
  await actions.updateGroups()
  late.resolve(loaded)
  await first
  expect(state.read(groupsProvider)).toEqual([])
  // One load for the first groups, three failed tries, the late one, then three that found
  // nothing.
  expect(list).toHaveBeenCalledTimes(1 + 3 + 1 + 3)
  expect(setRunning.mock.calls).toEqual([[false]])
})
