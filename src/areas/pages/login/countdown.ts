/*
 * Counts down to a fixed moment of the clock, so late or skipped ticks don't lengthen the wait;
 * `start` may be called again, and the interval ends at zero or on unmounting.
 */
import { computed, onUnmounted, ref } from 'vue'
import { t } from '@/locale'

/** Seconds until another PIN may be asked for, and what the control says meanwhile. */
export function useCountdown(seconds: number) {
  const left = ref(0)
  const hasRun = ref(false)
  let timer: ReturnType<typeof setInterval> | undefined

  function start() {
    hasRun.value = true
    const end = Date.now() + seconds * 1000
    const tick = () => {
      // Rounds up: with 400 ms left it still shows 1, and 0 appears once the wait is over.
      left.value = Math.max(0, Math.ceil((end - Date.now()) / 1000))
      if (!left.value) clearInterval(timer)
    }
    clearInterval(timer)
    timer = setInterval(tick, 500)
    tick()
  }
  onUnmounted(() => clearInterval(timer))

  const tips = computed(() => {
    if (left.value) return t('login.codeWait', { seconds: left.value })
    return hasRun.value ? t('common.codeGet[1]') : t('common.codeGet[0]')
  })
  return { left, start, tips }
}
