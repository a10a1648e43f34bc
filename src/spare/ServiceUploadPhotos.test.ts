/*
 * Hands the shared sample tests the photo upload once without photos and once with two.
 */
import ServiceUploadPhotos from './ServiceUploadPhotos.vue'
import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const states = samples(ServiceUploadPhotos, {
  empty: { props: { visitPhotos: [] } },
  filled: { props: { visitPhotos: photos(2) } },
})

testSamples(states)
