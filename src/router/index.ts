import { createRouter, createWebHashHistory } from 'vue-router'
import { onBackButton, quitApp } from '@/device/app'
import { t } from '@/locale'
import { modal, toast } from '@/runtime/feedback'
import { homePage, installPageStack, pressBack, topPage, waitingPages } from '@/runtime/stack'
import { kept } from '@/store/stored'
import { console_tag } from '@/utils/logger'
import { entryAt } from './tables'
import { trackPage } from './tracking'

const signInPage = '/pages/login/index'

/** The gallery of shared components, which no user gets to see. */
const gallery: Record<string, ReturnType<typeof entryAt>> = import.meta.env.MODE === 'production'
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
function pageAt(path: string) {
  const address = path.replace(/\/$/, '')
  return gallery[address] ?? entryAt(address)
}

// One route takes all addresses: with one for each page, every move would try hundreds of patterns.
export const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/:address(.*)', component: {} }],
})

function opensWithoutSession(path: string) {
  // Whoever receives a shared link sees the materials without an account.
  if (!path.includes('newShareList')) return false
  console_tag(`[router] opened without a session: ${path}`)
  return true
}

// Comes before the guard below, so that going back asks at once, and not only after the other page has loaded.
installPageStack(router, path => {
  if (pageAt(path)) return true
  console_tag(`[router] no page ${path}`)
  toast(t('common.noPage'))
  return false
})

router.beforeEach(async (to, from) => {
  trackPage(to.path)
  const entry = await pageAt(to.path)?.()
  if (!entry) return { path: homePage, replace: true } // else going back from the home page would open this address again
  const whiteAuto = entry.whiteAuto || opensWithoutSession(to.path)
  if (!kept.token.get() && !whiteAuto) {
    const isLink = from.meta.whiteAuto !== false && !waitingPages.length // else a session has ended
    if (isLink) kept.linkedPage.set(to.fullPath)
    // The browser has already put an opened link into its history. The sign-in page replaces it there, since going back
    // would lead here again.
    return { path: signInPage, replace: isLink && router.options.history.location === to.fullPath }
  }
  Object.assign(to.meta, { title: entry.title, view: (await entry.view()).default, whiteAuto })
})

/** If the first page fails to load, the screen is empty, so a dialog offers another try. */
router.onError(async (_, to) => {
  if (topPage.value) return
  await modal({ title: t('record.failed'), confirmText: t('record.retry'), showCancel: false })
  void router.push(to).catch(() => {})
})

const quitWindow = 2000
let lastPress = 0

onBackButton(() => {
  if (pressBack()) return
  if (Math.abs(Date.now() - lastPress) < quitWindow) return quitApp()
  lastPress = Date.now()
  toast(t('common.runtimeQuitText'))
})
