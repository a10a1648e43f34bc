import type { Page } from '@/runtime/pages'

const tables = import.meta.glob<Record<string, Page>>('./**/pages.ts', { eager: true, import: 'default' })

/** Every page by its address, for the back-end and the tests. The app loads a table with its first page. */
export const allPages: Record<string, Page> = Object.assign({}, ...Object.values(tables))
