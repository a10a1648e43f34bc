import { samples } from '@/gallery/samples'
import CustomerList from './CustomerList.vue'

export default samples(CustomerList, {
  pages: {},
  empty: { props: { total: 0 } },
  'one page': { props: { total: 3 } },
  failed: { props: { failures: Infinity } },
  'second page failed once': { props: { failures: 1, failingPage: 2 } },
  late: { props: { delay: 3000 } },
  '2,000 rows at once': { props: { total: 2000, pageSize: 2000 } },
})
