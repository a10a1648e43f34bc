import RecordCard from '@/kit/list/RecordCard.vue'
import { samples } from '@/gallery/samples'

const customer = {
  title: '恒远物流有限公司',
  tags: ['A类', { text: '', tone: 'red' }],
  state: { text: '有购车意向', tone: 'green' },
  facts: { '': '陈立 · 车队经理', 来源: '老客户介绍', 保有台数: 0, 上次拜访时间: undefined },
}
const order = {
  number: '订单号：AO20260312001',
  state: { text: '待支付', tone: 'amber' },
  facts: { 客户名称: '陈立', 下单时间: '2026-03-12 08:30:15', 总金额: '¥1,318.00' },
}

export default samples(RecordCard, {
  plain: { props: { title: '赵建国' } },
  filled: { props: customer, slots: { footer: '上次拜访 3 天前', actions: '立即拜访' } },
  numbered: { props: { ...order, title: '到店保养' } },
  'numbered, about a fact': { props: order },
  'numbered, with a sum': {
    props: { ...order, large: ['客户名称', '总金额'] },
    slots: { 客户名称: '陈立（会员）' },
  },
  'with a corner': { props: customer, slots: { corner: '复制' } },
  ticked: { props: { ...customer, checked: true } },
  disabled: { props: { ...customer, checked: false, disabled: true } },
  'long text': {
    props: { ...customer, title: '岚川市恒远物流有限公司澄湾港分公司第三车队' },
    slots: { right: '拨号' },
  },
})
