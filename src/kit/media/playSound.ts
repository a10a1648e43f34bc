/**
 * Plays a recording. After a broken download, it loads again and continues where it stopped. Fails if it can't be played,
 * but not if it is stopped before it begins.
 */
export async function playSound(audio: HTMLAudioElement) {
  if (audio.error) {
    const { currentTime } = audio
    audio.load()
    audio.currentTime = currentTime
  }
  await audio.play().catch(error => error.name === 'AbortError' || Promise.reject(error))
}
