import { shallowRef } from 'vue'

/** The address of the web page that lies over the app's own pages, if any. */
export const childView = shallowRef('')
