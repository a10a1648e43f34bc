import { defineAsyncComponent } from 'vue'

/** The user's own tab on the home page. */
export const Me = defineAsyncComponent(() => import('./me/index.vue'))
