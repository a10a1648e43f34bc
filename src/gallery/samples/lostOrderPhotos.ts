import LostOrderPhotos from '@/areas/marketing/crm/visit/lostOrders/uploadPhotos.vue'
import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'

export default samples(LostOrderPhotos, {
  empty: { props: { visitPhotos: [] } },
  full: { props: { visitPhotos: photos(5) } },
  'read-only': { props: { visitPhotos: photos(2), canEdit: false } },
})
