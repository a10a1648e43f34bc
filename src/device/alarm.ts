/** Makes the phone sound and vibrate, such as when a recording has broken off. */
export function soundAlarm() {
  navigator.vibrate?.([500, 250, 500])
  const audio = new AudioContext()
  const tone = audio.createOscillator()
  tone.connect(audio.destination)
  tone.addEventListener('ended', () => void audio.close())
  tone.start()
  tone.stop(1)
}
