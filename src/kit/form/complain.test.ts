import { flushPromises } from '@vue/test-utils'
import { Field } from 'vant/es/field'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, reactive, ref, type VNode } from 'vue'
import type { VisitPhoto } from '@/api/uploads'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import CardBox from '@/kit/page/CardBox.vue'
import { shownToast } from '@/runtime/feedback'
import { photo } from '@/testing/files'
import { mountPage } from '@/testing/page'
import type { Check } from '@/utils/checks'
import ChoiceRow from './ChoiceRow.vue'
import FormRow from './FormRow.vue'
import { passes } from './passes'
import QuantityStepper from './QuantityStepper.vue'
import RecordInput from './RecordInput.vue'
import TextInput from './TextInput.vue'
import { useSubmit } from './useSubmit'

/** Shows the rows, and returns a function that complains and tells the positions of the marked rows. */
async function showRows(rows: () => VNode[]) {
  let form!: ReturnType<typeof useSubmit>
  const page = await mountPage(defineComponent(() => ((form = useSubmit()), rows)))
  const all = () => page.findAll('.row, .photo-grid')
  const marked = () => all().flatMap((row, at) => (row.element.matches('[data-wrong]') ? [at] : []))
  async function complain(message: string, about?: string) {
    passes([[true, message, about]])
    await flushPromises()
    return marked()
  }
  return { page, all, marked, complain, submit: form.submit }
}

const choice = (label: string, modelValue?: number) =>
  h(FormRow, { label }, () => h(ChoiceRow, { modelValue }))

it.each<[label: string | undefined, message: string, about?: string]>([
  ['客户类型', '请选择客户类型'],
  ['电话', '请输入联系人电话！'],
  ['手机号：', '请输入正确的手机号'],
  ['联系电话', '请输入推荐人电话'],
  ['省市区', '请选择当前位置省市区'],
  ['现场照片', '请上传水印图片'],
  ['支付凭证', '请上传支付凭证'],
  ['被推荐人姓名', '请选择推荐人姓名'],
  ['描述', '工作小结字数需要大于100字', '描述'],
  [undefined, '请稍后再试'],
])('marks the row "%s" after "%s" until it is tapped', async (label, message, about) => {
  const row = (name: string, placeholder: string, value = '') =>
    h(FormRow, { label: name, placeholder, value })
  const { all, marked, complain } = await showRows(() => [
    row('客户', '请选择客户'),
    row('客户类型', '请选择'),
    row('联系人', '请输入联系人', '王伟'),
    row('电话', '请输入联系人电话'),
    row('手机号：', '请输入', '1'),
    h(CardBox, { title: '推荐人' }, () => row('联系电话', '请输入手机号或座机号')),
    row('省市区', '请选择省市区'),
    row('被推荐人姓名', '请选择'),
    row('工作小结', '请选择工作小结', '已完成'),
    h(RecordInput, { label: '描述', multiline: true, modelValue: '已沟通' }),
    h(PhotoGrid, { title: '行驶证', photos: [{ url: 'a' }] }),
    h(PhotoGrid, { title: '现场照片' }),
    h(PhotoGrid, { title: '支付凭证' }),
  ])
  const found = await complain(message, about)
  expect(found.map(at => all()[at].get('.label, h2').text())).toEqual(label ? [label] : [])
  for (const at of found) await all()[at].trigger('click')
  expect(marked()).toEqual([])
})

it('takes the mark off a row that the keyboard has led to, and off no other', async () => {
  const { page, marked, complain } = await showRows(() =>
    ['姓名', '电话'].map(label => h(RecordInput, { label })),
  )
  const [name, phone] = page.findAll('input')
  expect(await complain('请输入姓名')).toEqual([0])
  expect(document.activeElement).toBe(page.get('.row').element)
  expect(await complain('请输入电话')).toEqual([1])
  await name.trigger('click')
  expect(marked()).toEqual([1])
  await phone.setValue('13705710000')
  expect(marked()).toEqual([])
  phone.element.focus() // the user types while a complaint arrives
  expect(await complain('请输入姓名')).toEqual([0])
  expect(document.activeElement).toBe(phone.element)
})

it('takes the mark off a row that a map fills in', async () => {
  const place = reactive({ region: '', street: '' })
  const { marked, complain } = await showRows(() => [
    h(FormRow, { label: '省市区', value: place.region }),
    h(RecordInput, { label: '详细地址', multiline: true, modelValue: place.street }),
    h(RecordInput, { label: '邮编' }),
  ])
  for (const [row, field] of [
    ['省市区', 'region'],
    ['详细地址', 'street'],
  ] as const) {
    expect(await complain(`请输入${row}`)).toHaveLength(1)
    place[field] = '岚川市'
    await expect.poll(marked).toEqual([])
  }
})

it('marks a text and a quantity that stand in no row', async () => {
  const { page, complain } = await showRows(() => [
    h(RecordInput, { label: '原因' }),
    h(TextInput, { multiline: true, placeholder: '请输入驳回原因' }),
    h(QuantityStepper, { modelValue: 1, label: '离合器片 A型' }),
    h(QuantityStepper, { modelValue: 0, label: '雨刮片 A型' }),
    h(Field, { modelValue: '', label: '年化利率', placeholder: '请输入' }),
  ])
  const marked = () => page.findAll('[data-wrong]').map(one => one.get('input, textarea').attributes())
  await complain('请输入驳回原因')
  expect(marked()).toMatchObject([{ placeholder: '请输入驳回原因' }])
  await complain('请填写雨刮片 A型的核销数量')
  expect(marked()).toMatchObject([{ 'aria-label': '雨刮片 A型' }])
  await complain('请输入年化利率')
  expect(marked()).toMatchObject([{ placeholder: '请输入' }])
})

it.each([
  [[[false, '请输入电话']] as Check[], [1]],
  [undefined, []],
])('marks what the server refuses of a form as its own checks do: %#', async (checks, rows) => {
  const { marked, submit } = await showRows(() => ['姓名', '电话'].map(label => h(RecordInput, { label })))
  const send = () => Promise.reject({ message: '该电话的联系人已存在' })
  await submit({ checks: checks && (() => checks), send })
  await flushPromises()
  expect([marked(), shownToast.value?.message]).toEqual([rows, '该电话的联系人已存在'])
})

it('tells what is missing while photos are still on their way, but for what these put right', async () => {
  const photos = reactive<VisitPhoto[]>([])
  const chosen = ref([photo()])
  const form = reactive({ name: '' })
  let arrive!: (photo: VisitPhoto) => void
  const store = () => new Promise<VisitPhoto>(resolve => (arrive = resolve))
  const { marked, submit } = await showRows(() => [
    h(PhotoGrid, {
      title: '现场照片',
      photos,
      store,
      chosen: chosen.value,
      'onUpdate:chosen': left => (chosen.value = left),
    }),
    h(FormRow, { label: '客户', placeholder: '请选择', value: form.name }),
  ])
  const checks = (): Check[] => [
    [!photos.length, '请上传现场照片'],
    [!form.name, '请选择客户'],
  ]
  const send = vi.fn(async () => {})
  expect(await submit({ checks, send })).toBe(false)
  await flushPromises()
  expect([marked(), shownToast.value?.message]).toEqual([[1], '请选择客户'])

  form.name = '王伟'
  const sent = submit({ checks, send })
  await flushPromises()
  expect(send).not.toHaveBeenCalled()
  arrive({ url: '/a.jpg' })
  expect([await sent, send.mock.calls.length]).toEqual([true, 1])
})

it('waits for a photo on its way to the second of two rows that are called the same', async () => {
  const grids = [[{ url: '/a.jpg' }], []].map(photos => reactive<VisitPhoto[]>(photos))
  const chosen = ref([photo()])
  let arrive!: (photo: VisitPhoto) => void
  const store = () => new Promise<VisitPhoto>(resolve => (arrive = resolve))
  const { submit } = await showRows(() => [
    h(PhotoGrid, { title: '检查图片', photos: grids[0] }),
    h(PhotoGrid, {
      title: '检查图片',
      photos: grids[1],
      store,
      chosen: chosen.value,
      'onUpdate:chosen': left => (chosen.value = left),
    }),
  ])
  const sent = submit({
    checks: () => grids.map((photos): Check => [!photos.length, '有待检项未上传检查图片']),
    send: async () => {},
  })
  await flushPromises()
  expect(shownToast.value?.message).toBeUndefined()
  arrive({ url: '/b.jpg' })
  expect(await sent).toBe(true)
})

it('marks the quantity that is 0, not the one before', async () => {
  const { complain } = await showRows(() =>
    ['3', '0'].flatMap(modelValue => [
      h(FormRow, { label: '意向购车', value: '牵引车' }),
      h(RecordInput, { label: '数量', placeholder: '请输入购车数量', modelValue }),
    ]),
  )
  expect(await complain('意向购车数量应大于0', '购车数量')).toEqual([3])
})

it('marks the choice that is open, not the one of the card before', async () => {
  const { complain } = await showRows(() => [choice('性别', 1), choice('性别')])
  expect(await complain('请选择第2位来访人员的性别')).toEqual([1])
})

it.each<[titles: string[], message: string, about?: string]>([
  [['联系人一', '联系人二', '联系人三'], '请输入正确的联系人二电话'],
  [['联系人十', '联系人十一', '联系人一'], '请输入正确的联系人十一电话'],
  [['来访人员1', '来访人员2', '来访人员3'], '第2位来访人员的联系电话格式错误', '来访人员2联系电话'],
  [['痛点堵点一', '痛点堵点二', '痛点堵点三'], '请选择痛点堵点2分类', '痛点堵点2联系电话'],
])('of the cards %s marks the row of the second after "%s"', async (titles, message, about) => {
  const phones = ['13705710000', '137', '']
  const { complain } = await showRows(() =>
    titles.map((title, index) =>
      h(CardBox, { title }, () => h(RecordInput, { label: '联系电话', modelValue: phones[index] })),
    ),
  )
  expect(await complain(message, about)).toEqual([1])
})

it('looks for what a form lacks in one other tab, though two are named and neither has it', async () => {
  const opened = ref<string[]>([])
  const tab = (name: string) =>
    h(
      'button',
      {
        role: 'tab',
        'aria-selected': opened.value.at(-1) === name,
        onClick: () => (opened.value = [...opened.value, name]),
      },
      name,
    )
  const { page, complain } = await showRows(() => [
    ...(opened.value.length < 5 ? ['联系人', '客户地址'].map(tab) : []),
    h('div', { role: 'tabpanel' }, '暂无'),
  ])
  await complain('请完善客户地址和联系人')
  expect(page.findAll('[role=tab]')).toHaveLength(2)
  expect(opened.value).toEqual(['联系人'])
})
