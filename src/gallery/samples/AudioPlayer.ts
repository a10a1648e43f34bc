import AudioPlayer from '@/kit/media/AudioPlayer.vue'
import { samples } from '@/gallery/samples'

const perSecond = 4000

/** A quiet hum as a WAV file: one byte for each moment. */
function recording(seconds: number) {
  const size = seconds * perSecond
  const numbers = [0x46464952, size + 36, 0x45564157, 0x20746d66, 16, 0x10001, perSecond, perSecond, 0x80001]
  const header = new Uint32Array([...numbers, 0x61746164, size])
  const hum = new Uint8Array(size).map((_, moment) => (moment % 20 < 10 ? 124 : 132))
  return URL.createObjectURL(new Blob([header, hum], { type: 'audio/wav' }))
}

const named = { play: false, name: '拜访录音', author: '陈立' }

export default samples(AudioPlayer, {
  short: { props: { ...named, src: recording(1) } },
  'to the millisecond': { props: { ...named, src: recording(75.5), msshow: true } },
  'with a picture': { props: { ...named, src: recording(75.5), poster: '/icon.svg' } },
  'long name': {
    props: { ...named, src: recording(4000), name: '2026-12-26 岚川市恒远物流有限公司拜访录音' },
  },
  broken: { props: { ...named, src: '/missing.mp3' } },
})
