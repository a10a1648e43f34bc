import { componentOnDemand } from '@/runtime/onDemand'

/** What the home page places: the user's own tab, the leads to call, the materials, and what belongs to leads. */
export const Me = componentOnDemand(() => import('./me/index.vue'))
export const Pending = componentOnDemand(() => import('./pending/index.vue'))
export const Material = componentOnDemand(() => import('./material/index.vue'))
export const NewCluesPopup = componentOnDemand(() => import('./components/newCluesPopup/index.vue'))
export const TalkDrawer = componentOnDemand(() => import('./components/talk-library/index.vue'))
