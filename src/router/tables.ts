import type { Page } from '@/runtime/pages'

const addresses = import.meta.glob<string[]>('@/areas/**/pages.ts', {
  query: '?addresses',
  import: 'default',
  eager: true,
})
/** Those of a start. The way to all others comes with the home page. */
const firstTables = import.meta.glob<Record<string, Page>>('@/areas/pages/{,login/}pages.ts', {
  import: 'default',
  eager: true,
})

const folderOf = (file: string) => file.slice('/src/areas'.length, -'/pages.ts'.length)

async function tableIn(file: string) {
  if (firstTables[file]) return firstTables[file]
  const { tables } = await import('./subjects')
  return tables[file]()
}

/** Loads the entry of each page, by its address. */
export const pageEntries: Record<string, () => Promise<Page>> = Object.fromEntries(
  Object.entries(addresses).flatMap(([file, paths]) =>
    paths
      .map(path => `${folderOf(file)}/${path}`)
      .map(path => [path, async () => (await tableIn(file))[path]]),
  ),
)
