import { shallowRef } from 'vue'

export interface ChildView {
  address: string
  /** The title of the bar over the web page. */
  title?: string
}

/** The web page that lies over the app's own pages, if any. */
export const childView = shallowRef<ChildView>()
