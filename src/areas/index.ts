import type { Page } from '@/runtime/pages'

const tables = import.meta.glob<Record<string, Page>>('./**/pages.ts', { eager: true, import: 'default' })

/** Every page of the app by its address. */
export const allPages: Record<string, Page> = Object.assign({}, ...Object.values(tables))
