import { onUnmounted, ref } from 'vue'

/** Counts down the seconds, such as until a new code can be sent. Ends with the component. */
export function useCountdown(ended = () => {}) {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function stop() {
    clearInterval(timer)
    left.value = 0
  }
  function start(seconds: number) {
    const end = Date.now() + seconds * 1000
    const tick = () => {
      left.value = Math.max(0, Math.ceil((end - Date.now()) / 1000))
      if (left.value) return
      stop()
      ended()
    }
    stop()
    timer = setInterval(tick, 500)
    tick()
  }
  onUnmounted(stop)

  return { left, start, stop }
}
