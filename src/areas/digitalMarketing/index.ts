import { defineAsyncComponent } from 'vue'

/** What the home page places: the user's own tab, the leads to call, the materials, and what belongs to leads. */
export const Me = defineAsyncComponent(() => import('./me/index.vue'))
export const Pending = defineAsyncComponent(() => import('./pending/index.vue'))
export const Material = defineAsyncComponent(() => import('./material/index.vue'))
export const NewCluesPopup = defineAsyncComponent(() => import('./components/newCluesPopup/index.vue'))
export const TalkDrawer = defineAsyncComponent(() => import('./components/talk-library/index.vue'))
