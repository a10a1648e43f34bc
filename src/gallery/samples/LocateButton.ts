import { samples } from '@/gallery/samples'
import LocateButton from '@/kit/places/LocateButton.vue'

export default samples(LocateButton, {
  idle: { props: { busy: false } },
  busy: { props: { busy: true } },
})
