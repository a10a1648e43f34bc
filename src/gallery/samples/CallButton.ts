import { samples } from '@/gallery/samples'
import CallButton from '@/kit/display/CallButton.vue'

export default samples(CallButton, { usual: {}, 'own text': { slots: { default: '联系他' } } })
