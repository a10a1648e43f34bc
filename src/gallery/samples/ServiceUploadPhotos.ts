import ServiceUploadPhotos from '@/areas/office/trip/components/ServiceUploadPhotos.vue'
import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'

export default samples(ServiceUploadPhotos, {
  empty: { props: { visitPhotos: [] } },
  filled: { props: { visitPhotos: photos(2) } },
})
