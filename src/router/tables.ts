import type { Page } from '@/runtime/pages'

const addresses = import.meta.glob<string[]>('@/areas/**/pages.ts', {
  query: '?addresses',
  import: 'default',
  eager: true,
})
/** The tables that a start needs. `./subjects` loads the others. */
const firstTables = import.meta.glob<Record<string, Page>>('@/areas/pages/{,login/}pages.ts', {
  import: 'default',
  eager: true,
})

async function tableIn(file: string) {
  if (firstTables[file]) return firstTables[file]
  const { tables } = await import('./subjects')
  return tables[file]()
}

/** Loads the entry of the page at this address, if there is one. */
export function entryAt(address: string): (() => Promise<Page>) | undefined {
  const file = Object.keys(addresses).find(file => {
    const folder = file.slice('/src/areas'.length, -'pages.ts'.length)
    return address.startsWith(folder) && addresses[file].includes(address.slice(folder.length))
  })
  return file ? async () => (await tableIn(file))[address] : undefined
}
