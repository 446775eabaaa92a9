import { Envelope } from '../programme.ts'

/** The page of a list that a query asks for. Its number, from 1 on, stands under the given name. */
export function onePage(all: readonly unknown[], query: URLSearchParams, name: string): Envelope {
  const count = (name: string) => Math.max(Math.trunc(Number(query.get(name))) || 0, 0)
  const [page, size] = [count(name) || 1, Math.min(count('page_size') || 20, 100)]
  return new Envelope({ data: all.slice((page - 1) * size, page * size), total: all.length })
}
