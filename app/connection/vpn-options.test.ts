/*
 * Checks how settings turn into the options for starting a connection. `optionsFor` builds a state
 * container with the given settings laid over the defaults, reads the derived options once and
 * disposes of the container, so no case affects another.
 */
import { expect, test } from 'vitest'
import { Config } from '../settings/config.ts'
import { AccessControlProps } from '../settings/vpn-props.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { safeModeProvider } from '../state/global-state.ts'
import { buildConfigOverrides } from '../state/settings.ts'
import { vpnOptionsProvider } from './vpn-options.ts'

const { networkProps, vpnProps, patchClashConfig } = Config.defaults

function optionsFor(settings: Partial<Config>, isSafe = false) {
  // The merge is shallow: a case that changes one field of a nested group must spread that group's
  // defaults itself, or the other fields are lost.
  const config: Config = { ...Config.defaults, ...settings }
  const state = new StateContainer([
    ...buildConfigOverrides(config),
    override(safeModeProvider, isSafe),
  ])
  const options = state.read(vpnOptionsProvider)
  state.dispose()
  return options
}

test('leaves the device alone in safe mode, and tells the system of no proxy that wants a password', () => {
  expect(optionsFor({})).toMatchObject({ enable: true, systemProxy: true, port: 7890 })
  expect(optionsFor({}, true)).toMatchObject({ enable: false, systemProxy: false })
  const authentication = { enable: true, username: 'me', password: 'secret' }
  // Only the system proxy is given up when credentials are set; the VPN stays enabled.
  expect(optionsFor({ networkProps: { ...networkProps, authentication } })).toMatchObject({
    enable: true,
    systemProxy: false,
  })
})

test('leads private addresses past the VPN when the person wants it', () => {
  const routes = (bypassPrivateRoute: boolean, routeAddress: string[]) =>
    optionsFor({
      networkProps: { ...networkProps, bypassPrivateRoute },
      patchClashConfig: { ...patchClashConfig, tun: { ...patchClashConfig.tun, routeAddress } },
    }).routeAddress
  expect(routes(false, [])).toEqual([])
  expect(routes(true, ['192.168.0.0/15', '1.0.0.0/8'])).toEqual(['192.169.0.0/16', '1.0.0.0/8'])
  const everything = routes(true, [])
  expect(everything).toContain('8.0.0.0/7')
  expect(everything).toContain('0:0:0:0:0:0:0:0/1')
  expect(everything).not.toContain('10.0.0.0/8')
})

test('changes only with the app list of the current mode', () => {
  const options = (props: Partial<AccessControlProps>) =>
    optionsFor({
      vpnProps: { ...vpnProps, accessControlProps: { ...AccessControlProps.defaults, ...props } },
    }).accessControlProps
  // While access control is off, its lists and sorting are replaced by the defaults, so editing
  // them doesn't make a running connection outdated.
  expect(options({ rejectList: ['a'], sort: 'name' })).toEqual(AccessControlProps.defaults)
  const accept = { enable: true, mode: 'acceptSelected', acceptList: ['a'] } as const
  expect(options({ ...accept, rejectList: ['b'] })).toEqual(options(accept))
  expect(options(accept).acceptList).toEqual(['a'])
})
