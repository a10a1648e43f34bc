import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import RecordCard from './RecordCard.vue'

const order = {
  number: '订单号：T1',
  facts: { 客户: '陈立', 备注: '', 下单时间: '2026-03-12 08:30:15', 总金额: 0 },
}
const show = (props: object, slots = {}) => mount(RecordCard, { props: { ...order, ...props }, slots })

test.each([
  ['its first fact', {}, ['客户：陈立']],
  ['its title', { title: '到店保养' }, []],
  ['the facts it names', { title: '到店保养', large: ['客户', '总金额'] }, ['客户：陈立', '总金额：0']],
])('a card is about %s', (_, props, large) => {
  expect(
    show(props)
      .findAll('.large')
      .map(line => line.text()),
  ).toEqual(large)
})

test('times lose their seconds, and a slot may draw its own text', () => {
  expect(show({}).text()).toContain('下单时间：2026-03-12 08:30总金额')
  expect(show({}, { 下单时间: '昨天' }).text()).toContain('下单时间：昨天')
})

test('a tap on the arrow at the right counts, one on a button below the line is its own', async () => {
  const onTap = vi.fn()
  const card = show({ onTap }, { right: '<i>›</i>', actions: '<button>编辑</button>' })
  await card.get('button').trigger('click')
  expect(onTap).not.toHaveBeenCalled()
  await card.get('i').trigger('click')
  expect(onTap).toHaveBeenCalledOnce()
})
