import type { Page } from '@/runtime/pages'

/** The table of each subject comes with its first page. */
export const tables = import.meta.glob<Record<string, Page>>('@/areas/**/pages.ts', { import: 'default' })
