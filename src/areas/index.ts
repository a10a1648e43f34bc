import type { Page } from '@/runtime/pages'
import pages from './pages/pages'

/** Every page of the app by its address. */
export const allPages: Record<string, Page> = { ...pages }
