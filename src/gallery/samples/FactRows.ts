import FactRows from '@/kit/display/FactRows.vue'
import { samples } from '@/gallery/samples'

const facts = { 报废单号: 'BF20260312001', 申请人: '周宁', 数量: 0, 审批人: '', 驳回原因: false }

export default samples(FactRows, {
  plain: { props: { facts } },
  titled: { props: { facts, title: '基本信息', empty: '暂无' }, slots: { 申请人: '周宁（本人）' } },
  'long text': { props: { facts: { 报废原因: '扭力扳手的棘轮打滑，两次送修之后仍然无法校准。'.repeat(3) } } },
})
