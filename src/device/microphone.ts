import { aboutToUse } from './permissions'

/** Every phone plays the first; some browsers write only the second. */
const kinds = [
  { type: 'audio/mp4', name: 'voice.m4a' },
  { type: 'audio/webm', name: 'voice.webm' },
]

/** A phone that locks itself would end the recording. Not every one can be kept from it. */
const stayAwake = () => navigator.wakeLock?.request('screen').catch(() => undefined)

/** Records until `stop`, which answers with the recording and its seconds. Rejects when the user refuses. */
export async function record() {
  await aboutToUse('RECORD_AUDIO')
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const { type, name } = kinds.find(kind => MediaRecorder.isTypeSupported(kind.type))!
  const recorder = new MediaRecorder(stream, { mimeType: type })
  const pieces: Blob[] = []
  recorder.addEventListener('dataavailable', ({ data }) => pieces.push(data))
  const ended = new Promise(resolve => recorder.addEventListener('stop', resolve))
  const startedAt = Date.now()
  recorder.start()
  const awake = stayAwake()
  return {
    async stop() {
      const duration = (Date.now() - startedAt) / 1000
      recorder.stop()
      await ended
      stream.getTracks().forEach(track => track.stop())
      void awake?.then(lock => lock?.release())
      return Object.assign(new File(pieces, name, { type }), { duration })
    },
  }
}
