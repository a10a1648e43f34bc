import { componentOnDemand } from '@/runtime/onDemand'

/** The parts of this area on the home page. */
export const Me = componentOnDemand(() => import('./me/index.vue'))
export const Pending = componentOnDemand(() => import('./pending/index.vue'))
export const Material = componentOnDemand(() => import('./material/index.vue'))
export const NewCluesPopup = componentOnDemand(() => import('./components/newCluesPopup/index.vue'))
export const TalkDrawer = componentOnDemand(() => import('./components/talk-library/index.vue'))
