import { samples } from '@/gallery/samples'
import CustomerList from './CustomerList.vue'

export default samples(CustomerList, {
  pages: {},
  empty: { props: { total: 0 } },
  'one page': { props: { total: 3 } },
  failed: { props: { failures: Infinity } },
  'second page failed once': { props: { failures: 1, failingPage: 2 } },
  'own text when empty': { props: { total: 0, texts: { empty: '还没有客户，去新增一位吧' } } },
  'own texts below the rows': {
    props: { total: 25, delay: 1500, texts: { more: '继续上滑', loading: '正在查找客户', end: '就这些了' } },
  },
  'too short to say that it ends': { props: { total: 3, texts: { endAfter: 5 } } },
  late: { props: { delay: 3000 } },
  '2,000 rows at once': { props: { total: 2000, pageSize: 2000 } },
})
