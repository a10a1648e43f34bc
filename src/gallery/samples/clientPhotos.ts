import ClientPhotos from '@/features/customerBook/clientPhotos.vue'
import { samples } from '@/gallery/samples'
import { photos } from '@/gallery/photos'

export default samples(ClientPhotos, {
  empty: { props: { photoList: [], listIndex: 0 } },
  filled: { props: { photoList: photos(3), listIndex: 1 } },
  'read-only': { props: { photoList: photos(3), canEdit: false } },
})
