import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { resetFeedback, shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import NewSelectPicker from './uni-newSelectPicker.vue'

const roles = [
  { dicCode: '1', dicValue: '老板' },
  { dicCode: '2', dicValue: '车队经理' },
]

const source = async () => ({ customer_role: roles })

/** Mounts the row on a page that collects its answers. */
async function mountRow(given: Record<string, unknown>) {
  const props: Record<string, unknown> = reactive({ placeholder: '请选择', source, ...given })
  const answers: unknown[] = []
  const onCallbackPickerValue = (answer: unknown) => answers.push(answer)
  const page = await mountPage(
    defineComponent(() => () => h(NewSelectPicker, { ...props, onCallbackPickerValue })),
  )
  const row = () => page.get('.row')
  const tap = async () => {
    await flushPromises()
    resetFeedback()
    await row().trigger('click')
    await flushPromises()
    return shownToast.value?.message ?? (page.find('[role=dialog]').exists() ? 'open' : 'nothing')
  }
  return { page, props, answers, row, tap }
}

test.each([
  ['a number finds the code written as text', 'role', 2, '车队经理'],
  ['and the other way round', 'status', '0', '待拜访'],
  ['the number 0 is no value', 'status', 0, '请选择'],
  ['an unknown code shows nothing', 'role', '9', ''],
  ['an entry without a code is known by its text', 'visitEvaluate', '一般', '一般'],
  ['"not decided yet" is missing in the server’s list', 'predictBuyTime', 100, '待定'],
  ['the offered entries help where the server has none', 'buyerRole', 'b', '使用人'],
])('%s', async (_, pickerType, pickerValue, shown) => {
  const pickerData = [{ dicCode: 'b', dicValue: '使用人' }, { dicValue: '一般' }]
  const { row } = await mountRow({ pickerType, pickerValue, pickerData })
  expect(row().text()).toBe(shown)
})

test('a choice goes to the page, with the field and the block that it is for', async () => {
  const { page, props, answers, row, tap } = await mountRow({
    pickerType: 'role',
    pickerData: roles,
    infoIndex: 3,
  })
  expect(await tap()).toBe('open')
  await page.findAll('[role=option]')[1].trigger('click')
  await flushPromises()
  expect(answers).toEqual([{ type: 'role', data: roles[1], infoIndex: 3 }])
  expect(row().text()).toBe('请选择')

  props.pickerValue = '2'
  await flushPromises()
  expect(row().text()).toBe('车队经理')
})

test('reasons not to open, the strongest first', async () => {
  const { props, tap } = await mountRow({ pickerType: 'contacts', isTips: true, disabled: true })
  expect(await tap()).toBe('nothing')
  props.disabled = false
  expect(await tap()).toBe('该信息暂不能被修改')
  props.isTips = false
  expect(await tap()).toBe('请先选择客户名称')
  props.pickerType = 'intervieweePosition'
  expect(await tap()).toBe('请选择客户(公司)名称')
  props.pickerData = roles
  expect(await tap()).toBe('open')
})
