import FactLines from '@/kit/display/FactLines.vue'
import { samples } from '@/gallery/samples'

const facts = {
  客户: '恒远物流有限公司',
  下单时间: '2026-03-12 08:30:15',
  备注: '',
  回访节点: '第7天',
}

export default samples(FactLines, {
  plain: { props: { facts } },
  'one to see first': { props: { facts, large: ['客户'] } },
})
