import ImagePreview from '@/kit/media/ImagePreview.vue'
import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'

const imageUrls = photos(3).map(({ url }) => url)

export default samples(ImagePreview, {
  one: { props: { show: true, imageUrl: imageUrls[0] } },
  several: { props: { show: true, imageUrls, currentIndex: 1 } },
  nothing: { props: { show: true } },
})
