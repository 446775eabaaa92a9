import { CoreController } from '../core/bridge/controller.ts'
import { CoreHandlerInterface } from '../core/bridge/handler-interface.ts'
import { Service } from '../core/bridge/vpn-service.ts'
import { derive } from './container/provide.ts'
import { appPathProvider, deviceProvider } from './machine/device.ts'

/** The proxy core. */
export const coreHandlerProvider = derive(
  ({ read }) => {
    const { channels, files } = read(deviceProvider)
    return new CoreHandlerInterface(channels, files)
  },
  { keepAlive: true },
)

export const coreControllerProvider = derive(
  ({ read }) => {
    const { files } = read(deviceProvider)
    return new CoreController(read(coreHandlerProvider), files, read(appPathProvider))
  },
  { keepAlive: true },
)

/** The VPN service. */
export const serviceProvider = derive(({ read }) => new Service(read(deviceProvider).channels), {
  keepAlive: true,
})
