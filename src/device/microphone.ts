import { announceUse, notAllowed } from './permissions'

/** Every phone plays the first format. Some browsers only write the second. */
const kinds = [
  { type: 'audio/mp4', name: 'voice.m4a' },
  { type: 'audio/webm', name: 'voice.webm' },
]

/** Enough for speech. Phones would otherwise record three times as much. */
const audioBitsPerSecond = 48_000

/** Keeps the screen on, where possible, since a locked phone ends the recording. */
const stayAwake = () => navigator.wakeLock?.request('screen').catch(() => undefined)

function noMicrophone(cause: DOMException): never {
  if (cause.name !== 'NotAllowedError') throw cause
  throw notAllowed('麦克风', 'the microphone', cause)
}

/**
 * Records until `stop`, which returns the recording with its duration in seconds. `ended` resolves earlier if a call or a
 * lost headset ends the recording. Rejects with `PermissionRefused` if the user allows no access.
 */
export async function record() {
  await announceUse('RECORD_AUDIO')
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(noMicrophone)
  const { type, name } = kinds.find(kind => MediaRecorder.isTypeSupported(kind.type))!
  const recorder = new MediaRecorder(stream, { mimeType: type, audioBitsPerSecond })
  const pieces: Blob[] = []
  recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data))
  for (const played of document.querySelectorAll('audio')) played.pause() // else it would be recorded
  const startedAt = Date.now()
  const ended = new Promise<number>(resolve =>
    recorder.addEventListener('stop', () => resolve((Date.now() - startedAt) / 1000)),
  )
  const end = () => recorder.state === 'inactive' || recorder.stop()
  // During a call, an iPhone would record silence.
  for (const track of stream.getTracks()) track.addEventListener('mute', end)
  recorder.start()
  const awake = stayAwake()
  return {
    ended,
    async stop() {
      end()
      const duration = await ended
      stream.getTracks().forEach(track => track.stop())
      void awake?.then(lock => lock?.release())
      return Object.assign(new File(pieces, name, { type }), { duration })
    },
  }
}
