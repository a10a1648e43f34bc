import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { setTransport } from '@/api/operation'
import { loadStorage } from '@/device/storage'
import { loadLanguage } from '@/locale'
import request from '@/request'
import { router } from '@/router'
import { useUserStore } from '@/store/modules/user'
import App from './app/App.vue'
import { launch } from './app/launch'
import './styles/theme.css'

if (import.meta.env.PROD) console.log = () => {}

setTransport(request)

/** Resolves when the first page is on the screen. A hidden page draws no frames, so the wait has an end. */
const untilDrawn = () =>
  new Promise(resolve => {
    requestAnimationFrame(() => setTimeout(resolve))
    setTimeout(resolve, 1000)
  })

/** A function, since an `await` outside of one, in any module, makes the build give every page a file of its own. */
async function start() {
  await loadStorage()
  await loadLanguage()

  const app = createApp(App).use(createPinia())
  useUserStore().restore()
  app.use(router).mount('#app')
  launch(router.isReady().then(untilDrawn, untilDrawn))
  if (import.meta.env.VITE_STORIES) void import('./testing/remote')
}

void start()
