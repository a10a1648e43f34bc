import { samples } from '@/gallery/samples'
import LocateRow from '@/kit/places/LocateRow.vue'

export default samples(LocateRow, {
  empty: { props: { canChoose: true, canLocate: true } },
  filled: { props: { names: '浙江省 杭州市 西湖区', code: '330106', canChoose: true, canLocate: true } },
  'read-only': { props: { names: '浙江省 杭州市 西湖区', canChoose: false, canLocate: false } },
})
