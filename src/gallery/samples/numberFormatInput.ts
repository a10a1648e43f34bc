import NumberFormatInput from '@/areas/marketing/crm/visit/energyCalculation/component/numberFormatInput.vue'
import { samples } from '@/gallery/samples'

export default samples(NumberFormatInput, {
  decimal: { props: { value: 1234.5, decimalCount: 3 } },
  whole: { props: { value: 1234, isDecimal: false } },
})
