/**
 * Plays a recording, also one that broke off on a bad line: it is fetched again, and goes on where it stopped.
 * Rejects if it fails, but not if it is stopped before it sounds.
 */
export async function playSound(audio: HTMLAudioElement) {
  if (audio.error) {
    const { currentTime } = audio
    audio.load()
    audio.currentTime = currentTime
  }
  await audio.play().catch(error => error.name === 'AbortError' || Promise.reject(error))
}
