import type { Page } from '@/runtime/pages'

const addresses = import.meta.glob<string[]>('@/areas/**/pages.ts', {
  query: '?addresses',
  import: 'default',
  eager: true,
})
const tables = import.meta.glob<{ default: Record<string, Page> }>('@/areas/**/pages.ts')

const folderOf = (file: string) => file.slice('/src/areas'.length, -'/pages.ts'.length)

/** Loads the entry of each page, by its address. A subject's table comes with its first page. */
export const pageEntries: Record<string, () => Promise<Page>> = Object.fromEntries(
  Object.entries(addresses).flatMap(([file, paths]) =>
    paths
      .map(path => `${folderOf(file)}/${path}`)
      .map(path => [path, async () => (await tables[file]()).default[path]]),
  ),
)
