import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import ChoiceRow from './ChoiceRow.vue'
import ComboBox from './ComboBox.vue'
import DateRow from './DateRow.vue'
import DictRow from './DictRow.vue'
import FormRow from './FormRow.vue'
import NumberInput from './NumberInput.vue'
import RecordInput from './RecordInput.vue'
import { rowTexts } from './rowTexts'
import TextInput from './TextInput.vue'

test.each([
  { label: '考核日期:', hint: '请选择考核日期', title: '请选择考核日期' },
  { label: '维修开始时间', placeholder: '请选择', hint: '请选择', title: '维修开始时间' },
  { label: '完成时间', placeholder: '本阶段完成后选择', hint: '本阶段完成后选择', title: '完成时间' },
  {
    label: '类型:',
    placeholder: '请选择异常完工类型',
    hint: '请选择异常完工类型',
    title: '请选择异常完工类型',
  },
  { placeholder: '全部', hint: '全部', title: '全部' },
])('the sheet of "$label" is titled "$title"', ({ label, placeholder, ...texts }) => {
  expect(rowTexts(label, placeholder)).toEqual(texts)
})

test("a tap on a row's label goes to the box in it, which it names", async () => {
  const rows = await mountPage(() => [
    ...[TextInput, NumberInput, ComboBox].map(box =>
      h(FormRow, { label: '价格' }, () => h(box as typeof TextInput)),
    ),
    h(RecordInput, { label: '描述', multiline: true }),
  ])
  const boxes = rows.findAll('input, textarea').map(({ element }) => element)
  expect(boxes).toHaveLength(4)
  expect(rows.findAll('label').map(({ element }) => element.control)).toEqual(boxes)
})

test("a row's label says what the choices in it are about", async () => {
  const page = await mountPage(() => h(FormRow, { label: '是否成单' }, () => h(ChoiceRow)))
  const label = page.get('[role=radiogroup]').attributes('aria-labelledby')
  expect(page.get(`[id="${label}"]`).text()).toBe('是否成单')
})

test('a row without a label that leads on is called by what stands in it', async () => {
  const row = await mountPage(() =>
    h(FormRow, { arrow: true }, { default: () => '定位服务', right: () => '已开启' }),
  )
  expect(row.get('[role=button]').attributes('aria-label')!.trim()).toBe('')
})

test('a locked row with nothing in it asks for nothing', async () => {
  const rowsOf = async (disabled: boolean) => {
    const row = { label: '职务', disabled }
    const rows = [FormRow, RecordInput, DictRow, DateRow] as (typeof FormRow)[]
    const page = await mountPage(() => rows.map(one => h(one, { arrow: true, ...row })))
    return page.texts('.value')
  }
  expect(await rowsOf(true)).toEqual(['-', '-', '-', '-'])
  expect(await rowsOf(false)).toEqual(Array(4).fill('请选择职务'))
})

test('a locked row leads nowhere, and can say why', async () => {
  const onTap = vi.fn()
  const locked = { label: '拜访对象', value: '陈立', arrow: true, disabled: '此选项不支持修改', onTap }
  const page = await mountPage(() => h(FormRow, locked))
  expect(page.find('.row svg').exists()).toBe(false)
  await page.get('.row').trigger('click')
  expect(shownToast.value?.message).toBe('此选项不支持修改')
  expect(onTap).not.toHaveBeenCalled()
})
