import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'
import PhotoTiles from '@/kit/media/PhotoTiles.vue'

export default samples(PhotoTiles, {
  photos: { props: { photos: photos(5) } },
  'to delete': { props: { photos: photos(2), canDelete: true } },
  'video and document': {
    props: { photos: ['/files/1.mp4', { url: '/files/1.pdf', fileName: '采购合同.pdf' }] },
  },
})
