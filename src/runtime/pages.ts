import type { Component } from 'vue'

export interface Page {
  title: string
  view: () => Promise<{ default: Component }>
  /** Opens without a session. */
  whiteAuto?: boolean
  /** The page's tile on the workbench, as the local back-end offers it. */
  menu?: { code: string; icon: string; name?: string; tone?: Tone }
}

/** The soft colour pairs of icon tiles, chips and avatars. */
export type Tone = 'blue' | 'green' | 'amber' | 'violet' | 'red' | 'teal' | 'grey'

/** The pages of an area by address: `definePages('/pages', { 'login/index': … })` lists `/pages/login/index`. */
export function definePages(root: string, pages: Record<string, Page>): Record<string, Page> {
  return Object.fromEntries(Object.entries(pages).map(([path, page]) => [`${root}/${path}`, page]))
}
