import { Publisher } from '../../../service/testing/publisher.ts'
import { decodePlatformConfig, type PlatformConfig } from '../config/config.ts'

/** Signs documents for the service of the tests. */
export const publisher = new Publisher()

const { discovery, ...trust } = publisher.trust

/** The configuration of the tests' service. `changes` override its fields. */
export const platformDocument = (changes: object = {}) => ({
  schema_version: 1,
  platform_id: 'torvane-test',
  config_version: 5,
  api: { origins: ['https://api.torvane.test'] },
  discovery,
  ...trust,
  ...changes,
})

export const platformConfig = (changes?: object): PlatformConfig =>
  decodePlatformConfig(JSON.stringify(platformDocument(changes)))
