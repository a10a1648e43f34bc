import { onBeforeMount, onUnmounted } from 'vue'
import { onAppEvent } from '@/runtime/emitter'
import { onShow } from '@/runtime/lifecycle'

/** A new home page may come before the old one has gone. */
let homePages = 0

/** The recorder works for as long as the home page lies under the others. It loads apart: no tab waits for it. */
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
  onAppEvent('memberBack', check) // the user may be on another page
  onUnmounted(() => {
    hasGone = true
    if (!--homePages) recorder?.cleanupHushbox()
  })
}
