import dayjs from 'dayjs'
import type { Page } from '@/runtime/pages'

/** Functions that load a subject's table, called when its first page opens. */
export const tables = import.meta.glob<Record<string, Page>>('@/areas/**/pages.ts', { import: 'default' })

/** A missing or invalid date shows as "-", like an unknown figure. */
Object.assign(dayjs.Ls.en, { invalidDate: '-' })
