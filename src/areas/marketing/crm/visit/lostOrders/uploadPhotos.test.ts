import LostOrderPhotos from './uploadPhotos.vue'
import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const states = samples(LostOrderPhotos, {
  empty: { props: { visitPhotos: [] } },
  full: { props: { visitPhotos: photos(5) } },
  'read-only': { props: { visitPhotos: photos(2), canEdit: false } },
})

testSamples(states)
