import { aboutToUse, notAllowed } from './permissions'

/** Every phone plays the first; some browsers write only the second. */
const kinds = [
  { type: 'audio/mp4', name: 'voice.m4a' },
  { type: 'audio/webm', name: 'voice.webm' },
]

/** Speech needs no more. By themselves, phones write three times as much for a slow line to send. */
const audioBitsPerSecond = 48_000

/** A phone that locks itself would end the recording. Not every one can be kept from it. */
const stayAwake = () => navigator.wakeLock?.request('screen').catch(() => undefined)

function noMicrophone(cause: DOMException): never {
  if (cause.name !== 'NotAllowedError') throw cause
  throw notAllowed('麦克风', 'the microphone', cause)
}

/**
 * Records until `stop`, which answers with the recording and its seconds. Rejects when the user refuses, with
 * `PermissionRefused`. A call or a headset that has gone may end it earlier: then `ended` resolves.
 */
export async function record() {
  await aboutToUse('RECORD_AUDIO')
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(noMicrophone)
  const { type, name } = kinds.find(kind => MediaRecorder.isTypeSupported(kind.type))!
  const recorder = new MediaRecorder(stream, { mimeType: type, audioBitsPerSecond })
  const pieces: Blob[] = []
  recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data))
  for (const played of document.querySelectorAll('audio')) played.pause() // it would be heard in the recording
  const startedAt = Date.now()
  const ended = new Promise<number>(resolve =>
    recorder.addEventListener('stop', () => resolve((Date.now() - startedAt) / 1000)),
  )
  const end = () => recorder.state === 'inactive' || recorder.stop()
  // An iPhone that is called would go on with silence.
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
