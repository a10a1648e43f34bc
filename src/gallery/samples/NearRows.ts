import { samples } from '@/gallery/samples'
import NumberedRows from './NumberedRows.vue'

export default samples(NumberedRows, {
  '5,000 rows': { props: { total: 5000 } },
  'few, all drawn': { props: { total: 30, allUpTo: 50 } },
})
