import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import type { Component } from 'vue'
import * as api from '@/api/serviceStation/borrowOrder'
import { t } from '@/locale'
import { pressBack } from '@/runtime/stack'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { approvals } from '@server/core/approvals'
import { borrowOrders, returnOrders } from '@server/serviceStation/borrowOrder'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { allAnswered, decideApproval, intercept, loseAnswer, person, signInAs } from '@server/testing'
import { blankForm, rememberAddress } from './borrowForm'
import create from './create.vue'
import returnEdit from './returnEdit.vue'

function refuseOnce(address: RegExp) {
  let refuses = true
  intercept(url => {
    if (!refuses || !address.test(url)) return
    refuses = false
    return Response.json({ message: '暂停' }, { status: 400 })
  })
}

it('finds out how to hand an order in while that is still being saved', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(create, { id: String(demoBorrowId('draft')), copy: 'true' })
  const asked: string[] = []
  intercept(url => {
    asked.push(url.replace(/.*\/|\?.*/g, ''))
    return new Promise(() => {})
  })
  await page.tap('提交审批')
  await page.tap('确定')
  await expect.poll(() => asked.sort()).toEqual(['in-gray', 'save-or-edit'])
})

it('submits what was corrected after a submission that was refused', async () => {
  await signInAs(cast.serviceAdvisor)
  const before = borrowOrders.all().length
  const page = await remarkIn(create, { ...draft, copy: 'true' })
  refuseOnce(/borrow\/submit/)
  for (const remark of ['急', '急用']) {
    await page.remark.setValue(remark)
    await page.tap('提交审批')
    await page.tap('确定')
  }
  await page.shows('提交成功')
  const added = borrowOrders.all().slice(before)
  expect(added).toMatchObject([{ remark: '急用', status: api.orderStatus.inApproval }])
})

const remarkIn = async (view: Component, query: Record<string, string>) => {
  const page = await mountPage(view, query)
  await flushPromises()
  return Object.assign(page, { remark: page.get<HTMLTextAreaElement>('[placeholder=请输入备注]') })
}
const draft = { id: String(demoBorrowId('draft')) }

const forms = [
  ['an order', create, draft.id, borrowOrders, api.submitBorrowOrderApproval],
  ['a settlement', returnEdit, '14', returnOrders, api.submitReturnOrder],
] as const
const decide = () => decideApproval(approvals.all().at(-1)!.title)

it.each([
  ['an order that is still to be decided', create, draft.id, borrowOrders, () => {}],
  ['an order that was decided meanwhile', create, draft.id, borrowOrders, decide],
  ['a settlement that was decided meanwhile', returnEdit, '14', returnOrders, decide],
])('hands in %s only once, though the first answer got lost', async (_, view, id, orders, meanwhile) => {
  await signInAs(cast.serviceAdvisor)
  const before = orders.all().length
  const page = await remarkIn(view, { id, copy: 'true' })
  loseAnswer(/\/submit/)
  for (const outcome of ['提交失败：没有收到答复', '提交成功']) {
    await page.tap('提交审批')
    await page.tap('确定')
    await page.shows(outcome)
    if (outcome !== '提交成功') meanwhile()
  }
  expect(orders.all()).toHaveLength(before + 1)
})

it.each(forms)(
  'asks again about %s that was refused after a lost answer, once it is corrected',
  async (_, view, id, orders) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, { id })
    const submit = async (outcome: string) => {
      await page.tap('提交审批')
      await page.tap('确定')
      await page.shows(outcome)
    }
    loseAnswer(/\/submit/)
    await submit('提交失败')
    decideApproval(approvals.all().at(-1)!.title, 'reject', { comment: '请写明用途' })
    await page.remark.setValue('急用')
    await submit('提交成功')
    expect(orders.get(Number(id))).toMatchObject({ remark: '急用', status: api.orderStatus.inApproval })
  },
)

it.each(forms)(
  'shows that %s went in though its answer got lost, to whoever corrects it then',
  async (_, view, id, orders) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, { id })
    const { remark } = orders.get(Number(id))!
    loseAnswer(/\/submit/)
    for (const outcome of ['提交失败', t('record.ended')]) {
      await page.tap('提交审批')
      await page.tap('确定')
      await page.shows(outcome)
      await page.remark.setValue('急用')
    }
    expect(orders.get(Number(id))).toMatchObject({ remark, status: api.orderStatus.inApproval })
  },
)

it.each([
  ['an order', create, draft.id],
  ['a settlement', returnEdit, '14'],
])(
  'shows after a restart that %s was passed, though it was corrected after a lost answer',
  async (_, view, id) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, { id })
    loseAnswer(/submit/)
    await page.tap('提交审批')
    await page.tap('确定')
    await page.shows('提交失败')
    await page.remark.setValue('急用')
    decideApproval(approvals.all().at(-1)!.title)
    await endApp()
    await (await mountPage(view, { id })).shows(t('record.ended'))
  },
)

it.each(forms)(
  'offers no step for %s that was submitted on another phone, and keeps the text',
  async (_, view, id, _orders, handIn) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, { id })
    await page.remark.setValue('急用')
    await person(cast.serviceAdvisor)(handIn, { id: Number(id) })
    await page.tap('保存')
    await page.shows('状态已变化，请核对后再操作')
    expect(page.text()).not.toContain('提交审批')
    expect(page.remark.element.value).toBe('急用')
  },
)

it.each(forms)(
  'offers no step for %s that was new here and is submitted from the drafts on another phone',
  async (_, view, id, orders, handIn) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, { id, copy: 'true' })
    refuseOnce(/\/submit/)
    const submit = async (outcome: string) => {
      await page.tap('提交审批')
      await page.tap('确定')
      await page.shows(outcome)
    }
    await submit('暂停')
    await allAnswered()
    expect(page.text()).toContain('提交审批')
    await person(cast.serviceAdvisor)(handIn, { id: orders.all().at(-1)!.id })
    await submit('状态已变化，请核对后再操作')
    await page.shows(t('record.ended'))
  },
)

it('goes on with a copy though its original has been deleted meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await remarkIn(create, { ...draft, copy: 'true' })
  await page.remark.setValue('急用')
  await person(cast.serviceAdvisor)(api.deleteBorrowOrder, { id: Number(draft.id) })
  await switchApps()
  await allAnswered()
  expect(page.text()).toContain('提交审批')
  expect(page.text()).not.toContain('不能再修改')
})

it('asks before leaving a new order once something was entered, and not about what it begins with', async () => {
  await signInAs(cast.engineer)
  rememberAddress({ ...blankForm(), province: '浙江省', city: '湖州市', district: '吴兴区' })
  const page = await mountPage(create, {})
  expect(page.text()).toContain('湖州市')
  expect(page.findAll('input').map(one => one.element.value)).toEqual(['', ''])
  pressBack()
  await flushPromises()
  expect(page.text()).not.toContain('数据可能会丢失')
  await page.get('textarea').setValue('备件')
  pressBack()
  await page.shows('数据可能会丢失')
})

it('removes a part only after a question', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(create, draft)
  const parts = () => page.texts('button').filter(text => text === '移除').length
  const before = parts()
  await page.tap('移除')
  await page.tap('取消')
  expect(parts()).toBe(before)
  await page.tap('移除')
  await page.tap('确定')
  expect(parts()).toBe(before - 1)
})
