import { Envelope } from '../programme.ts'

/** One page of a list. The query parameter of the given name holds the page's number, counted from 1. */
export function onePage(all: readonly unknown[], query: URLSearchParams, name: string): Envelope {
  const count = (name: string) => Math.max(Math.trunc(Number(query.get(name))) || 0, 0)
  const [page, size] = [count(name) || 1, Math.min(count('page_size') || 20, 100)]
  return new Envelope({ data: all.slice((page - 1) * size, page * size), total: all.length })
}
