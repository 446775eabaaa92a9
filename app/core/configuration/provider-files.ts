import { toMd5 } from '../../common/encodings/to-md5.ts'
import {
  entriesOf,
  isObject,
  type Json,
  type JsonObject,
  objectOf,
} from '../../common/records/json.ts'
import { textOf } from './definitions.ts'

/** Moves the files of a profile's providers into the profile's own directory, whatever path the profile names. */
export function keepFilesIn(directory: string, providers: Json | undefined): JsonObject {
  if (!isObject(providers)) return {}
  return objectOf(
    entriesOf(providers).map(([name, provider]) => {
      if (!isObject(provider) || provider.type === 'inline') return [name, provider]
      return [name, { ...provider, path: `${directory}/${fileOf(provider)}` }]
    }),
  )
}

function fileOf({ path, url }: JsonObject): string {
  const steps = textOf(path).split(/[\\/]/)
  return steps.filter((step) => !/^\.*$/.test(step)).join('/') || toMd5(textOf(url))
}
