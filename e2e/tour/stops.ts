import { readdirSync, readFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Audience } from '@/api/audience'
import type { Page } from '@/runtime/pages'
import type { Actor } from '@server/core/cast'
import type { Example, Tour } from './examples'

export interface Stop extends Example {
  address: string
  title: string
  /** Who visits, unless the example names somebody or the audience keeps them out. */
  visitor?: Actor
  audience?: Audience
  withoutSession: boolean
  /** The keys that its subject's pages take; none when this page takes no query. */
  keys: string[]
}

const filesNamed = (name: string, folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(file => basename(file) === name)
    .map(file => join(folder, file))
    .sort()

const load = (file: string) => import(pathToFileURL(file).href)

/** A query is only a type, so its keys are read from the table's text. */
const keysIn = (table: string) =>
  [...readFileSync(table, 'utf8').matchAll(/query<(.*?)>\(\)/gs)].flatMap(
    ([, type]) => type.match(/\w+(?=\??:)/g) ?? [],
  )

/** The pages whose files fit the pattern, by subject. */
export async function stopsBySubject(wanted: RegExp) {
  const modules = await Promise.all(filesNamed('tour.ts', 'e2e').map(load))
  const tours = modules
    .flatMap(module => Object.values<Tour | Tour[]>(module).flat())
    .sort((a, b) => b.root.length - a.root.length)
  const subjects = new Map<string, Stop[]>()

  for (const table of filesNamed('pages.ts', 'src/areas')) {
    const pages = Object.entries<Page>((await load(table)).default)
    const toured = pages.filter(([address]) => wanted.test(`src/areas${address}`))
    const stops = toured.map(([address, { title, menu, query, whiteAuto }]): Stop => {
      const around = tours.filter(({ root }) => address.startsWith(`${root}/`))
      const example = around
        .map(({ root, examples }) => examples[address.slice(root.length + 1)])
        .find(Boolean)
      const [tile] = [menu ?? []].flat()
      // A page without a tile is visited by somebody who gets the subject's first tile.
      const [firstTile] = pages.flatMap(([, page]) => page.menu ?? [])
      return {
        address,
        title,
        visitor: around[0]?.visitor,
        audience: (tile ?? (around.length ? undefined : firstTile))?.audience,
        query: tile?.query,
        withoutSession: Boolean(whiteAuto) && !example?.as,
        keys: query ? ['id', ...keysIn(table)] : [],
        ...example,
      }
    })
    if (stops.length) subjects.set(dirname(table).replace(/^src.areas./, ''), stops)
  }
  return subjects
}
