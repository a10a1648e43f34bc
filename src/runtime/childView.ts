import { shallowRef } from 'vue'

export interface ChildView {
  address: string
  /** Shown in a bar over the page. */
  title?: string
}

/** The web page that lies over the app's own pages, if any. */
export const childView = shallowRef<ChildView>()
