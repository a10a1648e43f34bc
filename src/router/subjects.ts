import dayjs from 'dayjs'
import type { Page } from '@/runtime/pages'

/** The table of each subject comes with its first page. */
export const tables = import.meta.glob<Record<string, Page>>('@/areas/**/pages.ts', { import: 'default' })

/** A date that a server has left out, or garbled, shows as an unknown figure does. */
Object.assign(dayjs.Ls.en, { invalidDate: '-' })
