import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import { samples } from '@/gallery/samples'

export default samples(QuantityStepper, {
  least: { props: { modelValue: 1 } },
  'no stock': { props: { modelValue: 9999, alert: true } },
  disabled: { props: { modelValue: 3, disabled: true } },
  limits: { props: { modelValue: 5, min: 0, max: 5, label: '退货数量' } },
  'whole packs': { props: { modelValue: 6, correct: (wished: number) => Math.ceil(wished / 6) * 6 } },
})
