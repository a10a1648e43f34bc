import { onUnmounted, ref } from 'vue'

/** The seconds that are left of a time that a component waits for. */
export function useCountdown(ended = () => {}) {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function start(seconds: number) {
    let end = Date.now() + seconds * 1000
    left.value = seconds
    const tick = () => {
      end = Math.min(end, Date.now() + left.value * 1000) // a clock that was put back adds nothing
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
