import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'
import UploadTile from '@/kit/media/UploadTile.vue'

const photo = {
  file: new File([], '车头.jpg', { type: 'image/jpeg' }),
  preview: photos(1)[0].url,
  share: 0.4,
}
const video = { file: new File([], '异响.mp4', { type: 'video/mp4' }), share: 0.85 }
const style = 'width: 80px; margin: 12px; list-style: none'

export default samples(UploadTile, {
  'on its way': { props: { style, upload: photo } },
  'video, with a text': { props: { style, upload: video, text: '视频上传中' } },
  failed: { props: { style, upload: { ...photo, failed: 'lost' as const } } },
})
