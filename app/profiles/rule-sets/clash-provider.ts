import type { Files } from '../../../device/files.ts'
import { toMd5 } from '../../common/encodings/to-md5.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import { type FileInfo, getFileInfo } from '../../common/machine/file-info.ts'
import type { JsonObject } from '../../common/records/json.ts'
import { bigint, integer, oneOf, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import {
  type CompiledRuleSet,
  RuleProviderBehavior,
  RuleProviderFormat,
} from '../../core/bridge/method-params.ts'

/** Whether a provider supplies proxies or rules. */
export const ProviderKind = oneOf(['proxy', 'rule'])
export type ProviderKind = ValueOf<typeof ProviderKind>

/** A rule set that the person added. */
export const ClashProvider = record({
  id: bigint,
  /** Rules refer to it by this name. */
  label: string,
  /** Empty for a local file. */
  url: string,
  behavior: RuleProviderBehavior.or('classical'),
  format: RuleProviderFormat.or('yaml'),
  order: integer.orNull,
})
export interface ClashProvider extends ValueOf<typeof ClashProvider> {}

export const updatingKey = ({ id }: ClashProvider): string => `rule_provider_${id}`

export const isRemote = ({ url }: ClashProvider): boolean => url !== ''

/** Whether the core needs a compiled version of the rule set's file. */
export const isCompiled = ({ behavior, format }: CompiledRuleSet): boolean =>
  format !== 'mrs' && behavior !== 'classical'

/** The name of the downloaded file. It depends on the URL, so that a new one is downloaded. */
export const fileName = ({ id, url }: ClashProvider): string => toMd5(`${id}@${url}`)

export const path = (provider: ClashProvider, appPath: AppPath): string =>
  appPath.getProviderCachePath(fileName(provider))

export const compiledPath = (provider: ClashProvider, appPath: AppPath): string =>
  `${path(provider, appPath)}.mrs`

/** The file that the core reads. */
export const corePath = (provider: ClashProvider, appPath: AppPath): string =>
  (isCompiled(provider) ? compiledPath : path)(provider, appPath)

export const fileInfo = (
  provider: ClashProvider,
  appPath: AppPath,
  files: Files,
): Promise<FileInfo | null> => getFileInfo(files, path(provider, appPath))

/** The rule set's entry in the core's configuration. */
export const definition = (provider: ClashProvider, path: string): JsonObject => ({
  type: 'file',
  path,
  behavior: provider.behavior,
  format: isCompiled(provider) ? 'mrs' : provider.format,
})
