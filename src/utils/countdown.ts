import { onUnmounted, ref } from 'vue'

/** Counts down the seconds while the component is there. */
export function useCountdown(ended = () => {}) {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function start(seconds: number) {
    let end = Date.now() + seconds * 1000
    left.value = seconds
    const tick = () => {
      end = Math.min(end, Date.now() + left.value * 1000) // also if the phone's clock was set back
      left.value = Math.max(0, Math.ceil((end - Date.now()) / 1000))
      if (left.value) return
      clearInterval(timer)
      ended()
    }
    clearInterval(timer)
    timer = setInterval(tick, 500)
    tick()
  }
  onUnmounted(() => clearInterval(timer))

  return { left, start }
}
