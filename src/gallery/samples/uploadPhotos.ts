import UploadPhotos from '@/spare/uploadPhotos.vue'
import { samples } from '@/gallery/samples'
import { photos } from '@/gallery/photos'

export default samples(UploadPhotos, {
  empty: { props: { visitPhotos: [] } },
  filled: { props: { visitPhotos: photos(2), currentAddress: '澄湾市临港区港城大道 88 号' } },
  'uploaded directly': { props: { title: '上传消费凭证', redequired: false, isDirectUpload: true } },
  'camera and album': { props: { visitPhotos: [], appSourceType: ['camera', 'album'] } },
  'read-only': { props: { title: '现场照片', visitPhotos: photos(3), canEdit: false } },
})
