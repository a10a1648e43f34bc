import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router'
import { onBackButton, quitApp } from '@/device/app'
import { t } from '@/locale'
import { toast } from '@/runtime/feedback'
import { homePage, installPageStack, pressBack } from '@/runtime/stack'
import { kept } from '@/store/stored'
import { console_tag } from '@/utils/logger'
import { pageEntries } from './tables'
import { trackPage } from './tracking'

const signInPage = '/pages/login/index'

/** The gallery of shared components, which no user gets to see. */
const gallery: typeof pageEntries =
  import.meta.env.MODE === 'production'
    ? {}
    : {
        '/gallery/index': async () => ({
          title: 'Gallery',
          view: () => import('@/gallery/index.vue'),
          whiteAuto: true,
        }),
        '/gallery/recorder': async () => ({
          title: 'Recorder cards',
          view: () => import('@/gallery/recorder.vue'),
          whiteAuto: true,
        }),
      }

declare module '@/runtime/pages' {
  interface Addresses {
    '/gallery/index': Record<string, string>
    '/gallery/recorder': Record<string, string>
  }
}

/** The addresses are public: server menus, push messages and shared links carry them. */
const pages = { ...pageEntries, ...gallery }
const routes = Object.entries(pages).map(([path, load]): RouteRecordRaw => ({
  path,
  component: async () => (await load()).view(),
}))

export const router = createRouter({ history: createWebHashHistory(), routes })

router.beforeEach(async to => {
  trackPage(to.path)
  if (!to.matched.length) return homePage
  const { title, whiteAuto } = await pages[to.matched[0].path]()
  to.meta.title = title
  if (kept.token.get() || whiteAuto) return true
  // Whoever receives a shared link sees the materials without an account.
  if (to.path.includes('newShareList')) {
    console_tag(`[router] opened without a session: ${to.path}`)
    return true
  }
  return signInPage
})

installPageStack(router, path => console_tag(`[router] no page ${path}`))

const quitWindow = 2000
let lastPress = 0

onBackButton(() => {
  if (pressBack()) return
  if (Date.now() - lastPress < quitWindow) return quitApp()
  lastPress = Date.now()
  toast(t('common.runtimeQuitText'))
})
