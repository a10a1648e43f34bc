import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import { samples } from '@/gallery/samples'

export default samples(QuantityStepper, {
  least: { props: { modelValue: 1 } },
  'no stock': { props: { modelValue: 9999, alert: true } },
  disabled: { props: { modelValue: 3, disabled: true } },
})
