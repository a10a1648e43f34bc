import { onBeforeMount, onUnmounted } from 'vue'
import { onAppEvent } from '@/runtime/emitter'
import { onShow } from '@/runtime/lifecycle'

/** The number of home pages: a new one can open before the old one is closed. */
let homePages = 0

/** Runs the recorder while there is a home page. It loads after the tabs. */
export function useRecorder() {
  let recorder: typeof import('@/features/recorder/recorder') | undefined
  let hasGone = false

  onBeforeMount(async () => {
    homePages++
    await new Promise(drawn => requestAnimationFrame(() => setTimeout(drawn)))
    if (hasGone) return
    const loaded = await import('@/features/recorder/recorder').catch(() => undefined)
    if (hasGone) return
    recorder = loaded
    await recorder?.startRecorder()
  })
  const check = () => void recorder?.checkRecorder()
  onShow(check)
  onAppEvent('memberBack', check) // the user has signed in again, maybe on another page
  onUnmounted(() => {
    hasGone = true
    if (!--homePages) recorder?.cleanupHushbox()
  })
}
