import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import type { Component } from 'vue'
import { uploadVisitPosition } from '@/api/positionReports'
import * as api from '@/api/serviceStation/borrowOrder'
import { t } from '@/locale'
import { shownToast } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { endApp, lookElsewhere, mountPage, startAnew, switchApps } from '@/testing/page'
import { at, cast, orgs } from '@server/core/cast'
import { approvals } from '@server/core/approvals'
import { borrowOrders, returnOrders } from '@server/serviceStation/borrowOrder'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { spots } from '@server/shell/positionReports'
import { allAnswered, decideApproval, http, intercept, loseAnswer, person, signInAs } from '@server/testing'
import create from './create.vue'
import detail from './detail.vue'
import returnDetail from './returnDetail.vue'
import returnEdit from './returnEdit.vue'

function refuseOnce(address: RegExp) {
  let refuses = true
  intercept(url => {
    if (!refuses || !address.test(url)) return
    refuses = false
    return Response.json({ message: '暂停' }, { status: 400 })
  })
}

it('finds a submission again whose answer got lost', async () => {
  await signInAs(cast.serviceAdvisor)
  const ask = person(cast.serviceAdvisor)
  const orders = async () =>
    (await ask(api.borrowOrderListAll, { statusList: [], onlyMine: true, pageNum: 1, pageSize: 50 })).list
  const before = await orders()
  let answers = 0
  intercept(async (url, call) => {
    if (!/borrow\/submit/.test(url)) return
    const answer = await http(url, call)
    if (answers++) return answer
    throw new TypeError('offline')
  })
  const page = await mountPage(create, { id: String(demoBorrowId('draft')), copy: 'true' })
  for (const times of [1, 2]) {
    await page.tap('提交审批')
    await page.tap('确定')
    await expect.poll(() => answers).toBe(times)
    await flushPromises()
  }
  expect(page.text()).toContain('提交成功')
  expect((await orders()).length).toBe(before.length + 1)
})

it('a copy that was submitted without an answer before the phone ended the app isn’t offered once more', async () => {
  await signInAs(cast.serviceAdvisor)
  const open = () => mountPage(create, { id: String(demoBorrowId('draft')), copy: 'true' })
  const page = await open()
  loseAnswer(/borrow\/submit/)
  await page.tap('提交审批')
  await page.tap('确定')
  await page.shows('提交失败')
  await endApp()
  await (await open()).shows(t('record.ended'))
})

it('a copy can still be changed once its original is deleted, and does not say otherwise', async () => {
  await signInAs(cast.serviceAdvisor)
  const id = demoBorrowId('draft')
  const page = await mountPage(create, { id: String(id), copy: 'true' })
  await page.shows('提交审批')
  borrowOrders.remove(id)
  await switchApps()
  await allAnswered()
  expect(page.text()).toContain('提交审批')
  expect(page.text()).not.toContain('不能再修改')
})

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

it('hands an order in once, though the line was down when the way was asked and the answer got lost', async () => {
  const manager = at(cast.stationManager, orgs.socialStation)
  await signInAs(manager)
  const id = demoBorrowId('draft', manager)
  const page = await mountPage(detail, { id: String(id) })
  let isDown = true
  intercept(async (url, call) => {
    if (!isDown) return
    if (url.includes('borrow/submit')) {
      await http(url, call)
      isDown = false
    }
    throw new TypeError('offline')
  })
  for (const outcome of ['提交失败', '提交成功']) {
    await page.tap('提交')
    await page.tap('确定')
    await expect.poll(() => shownToast.value?.message).toBe(outcome)
  }
  expect(borrowOrders.get(id)!.status).toBe(api.orderStatus.inApproval)
})

const loseAnswers = (times: number) => {
  intercept(async (url, call) => {
    if (!/\/submit/.test(url) || times-- <= 0) return
    await http(url, call)
    await uploadVisitPosition({ key: '', longitude: 120, latitude: 30, time: times }) // as the phone does all day
    throw new TypeError('offline')
  })
}

it.each([
  ['whose answer got lost', () => loseAnswers(1), ['急', '急用'], 1],
  ['whose answer got lost twice', () => loseAnswers(2), ['急', '急', '急用'], 2],
  ['that was corrected in vain before', () => loseAnswers(2), ['急', '特急', '急用'], 2],
  ['that was refused', () => refuseOnce(/borrow\/submit/), ['急', '急用'], 0],
])('submits what was corrected after a submission %s', async (_, fail, remarks, reports) => {
  await signInAs(cast.serviceAdvisor)
  const before = borrowOrders.all()
  const positions = spots.all().length
  const page = await remarkIn(create, { ...draft, copy: 'true' })
  fail()
  for (const remark of remarks) {
    await page.remark.setValue(remark)
    await page.tap('提交审批')
    await page.tap('确定')
  }
  expect(page.text()).toContain('提交成功')
  const added = borrowOrders.all().slice(before.length)
  expect(added).toMatchObject([{ remark: '急用', status: api.orderStatus.inApproval }])
  expect(approvals.all(({ data }) => data.id === added[0].id)).toHaveLength(1)
  expect(spots.all()).toHaveLength(positions + reports)
})

it('submits what was corrected after an untouched draft was submitted, but its answer got lost', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await remarkIn(create, draft)
  loseAnswers(1)
  for (const remark of [page.remark.element.value, '急用']) {
    await page.remark.setValue(remark)
    await page.tap('提交审批')
    await page.tap('确定')
  }
  expect(page.text()).toContain('提交成功')
  expect(borrowOrders.get(draft.id)).toMatchObject({ remark: '急用', status: api.orderStatus.inApproval })
})

const remarkIn = async (view: Component, query: Record<string, string>) => {
  const page = await mountPage(view, query)
  await flushPromises()
  return Object.assign(page, { remark: page.get<HTMLTextAreaElement>('[placeholder=请输入备注]') })
}
const draft = { id: String(demoBorrowId('draft')) }

it.each([
  ['an order', create, draft.id, borrowOrders],
  ['a settlement', returnEdit, '14', returnOrders],
])('hears that %s went in, though it was decided before the next try', async (_, view, id, orders) => {
  await signInAs(cast.serviceAdvisor)
  const before = orders.all().length
  const page = await remarkIn(view, { id, copy: 'true' })
  loseAnswers(1)
  for (const outcome of ['提交失败', '提交成功']) {
    await page.tap('提交审批')
    await page.tap('确定')
    await page.shows(outcome)
    if (outcome === '提交失败') decideApproval(approvals.all().at(-1)!.title)
  }
  expect(orders.all()).toHaveLength(before + 1)
})

it.each([
  ['an order', create, draft.id, borrowOrders],
  ['a settlement', returnEdit, '14', returnOrders],
])(
  'asks again about %s that was refused after a lost answer, once it is corrected',
  async (_, view, id, orders) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, { id })
    const submit = async (outcome: string) => {
      await page.tap('提交审批')
      await page.tap('确定')
      await page.shows(outcome)
    }
    loseAnswers(1)
    await submit('提交失败')
    decideApproval(approvals.all().at(-1)!.title, 'reject', { comment: '请写明用途' })
    await page.remark.setValue('急用')
    await submit('提交成功')
    expect(orders.get(Number(id))).toMatchObject({ remark: '急用', status: api.orderStatus.inApproval })
  },
)

it.each([
  ['an order', detail, '提交', draft.id, borrowOrders],
  ['a settlement', returnDetail, '提交', '14', returnOrders],
  ['an order’s form', create, '提交审批', draft.id, borrowOrders],
  ['a settlement’s form', returnEdit, '提交审批', '14', returnOrders],
])(
  'asks again about %s that was refused after a lost answer, once its user has seen that',
  async (_, view, button, id, orders) => {
    await signInAs(cast.serviceAdvisor)
    const page = await mountPage(view, { id })
    const submit = async (outcome: string) => {
      await page.tap(button)
      await page.tap('确定')
      await page.shows(outcome)
    }
    loseAnswer(/submit/)
    await submit('提交失败')
    decideApproval(approvals.all().at(-1)!.title, 'reject', { comment: '请写明用途' })
    await switchApps()
    await allAnswered()
    intercept(url => (url.includes('submit') ? Response.error() : undefined))
    await submit('提交失败')
    intercept(() => {})
    await submit('提交成功')
    expect(orders.get(Number(id))!.status).toBe(api.orderStatus.inApproval)
  },
)

it.each([
  ['an order', create, draft.id, borrowOrders],
  ['a settlement', returnEdit, '14', returnOrders],
])(
  'asks nobody about %s that is only saved after its submission got no answer',
  async (_, view, id, orders) => {
    await signInAs(cast.serviceAdvisor)
    const page = await mountPage(view, { id })
    loseAnswer(/submit/)
    await page.tap('提交审批')
    await page.tap('确定')
    await page.shows('提交失败')
    await page.tap('保存')
    await page.shows('保存成功')
    expect(orders.get(Number(id))!.status).toBe(api.orderStatus.draft)
  },
)

it('submits an order as it reads, though something else was saved without an answer in between', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await remarkIn(create, draft)
  const submit = async (outcome: string) => {
    await page.remark.setValue('急用')
    await page.tap('提交审批')
    await page.tap('确定')
    await page.shows(outcome)
  }
  refuseOnce(/\/submit/)
  await submit('暂停')
  await page.remark.setValue('不急')
  loseAnswer(/save-or-edit/)
  await page.tap('保存')
  await page.shows('保存失败')
  await submit('提交成功')
  expect(borrowOrders.get(Number(draft.id))!.remark).toBe('急用')
})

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

it('leaves an order that was saved without an answer when its user starts the app anew, and writes the next one over it', async () => {
  await signInAs(cast.serviceAdvisor)
  const before = borrowOrders.all().length
  loseAnswer(/save-or-edit/)
  for (const [remark, outcome] of [
    ['急用', '保存失败'],
    ['备用', '保存成功'],
  ]) {
    const page = await remarkIn(create, { ...draft, copy: 'true' })
    await page.remark.setValue(remark)
    await page.tap('保存')
    await page.shows(outcome)
    await startAnew()
  }
  const added = borrowOrders.all().slice(before)
  expect(added.map(order => order.remark)).toEqual(['急用', '备用'])
})

it.each([
  ['a new order', create, {}, draft],
  ['a copy', create, { ...draft, copy: 'true' }, draft],
  ['a settlement', returnEdit, { borrowId: String(demoBorrowId('lent')) }, {}],
])(
  'keeps what was typed into %s when the phone ends the app, and for that alone',
  async (_, view, query, other) => {
    await signInAs(cast.serviceAdvisor)
    await (await remarkIn(view, query)).remark.setValue('急用')
    await endApp()
    expect((await remarkIn(view, other)).remark.element.value).not.toBe('急用')
    expect((await remarkIn(view, query)).remark.element.value).toBe('急用')
  },
)

it.each([
  ['an order', create, borrowOrders],
  ['a settlement', returnEdit, returnOrders],
])(
  'begins anew once %s lies among the drafts, where what is corrected after a failed submission is kept',
  async (_, view, orders) => {
    await signInAs(cast.serviceAdvisor)
    intercept(url => (/\/submit/.test(url) ? Response.json({ message: '暂停' }, { status: 500 }) : undefined))
    const query = { id: view === create ? draft.id : '14', copy: 'true' }
    const page = await remarkIn(view, query)
    await page.remark.setValue('急用')
    await switchApps()
    await page.tap('提交审批')
    await page.tap('确定')
    await page.shows('暂停')
    await page.remark.setValue('急用，已催')
    await endApp()
    expect((await remarkIn(view, query)).remark.element.value).toBe('急用，已催')
    await endApp()
    history.replaceState(null, '') // another page
    expect((await remarkIn(view, query)).remark.element.value).not.toMatch('急用')
    const { id } = orders.all().at(-1)!
    expect((await remarkIn(view, { id: String(id) })).remark.element.value).toBe('急用，已催')
  },
)

it('keeps a copy that was stored while its user looked elsewhere, and couldn’t be submitted then', async () => {
  await signInAs(cast.serviceAdvisor)
  const query = { ...draft, copy: 'true' }
  const page = await remarkIn(create, query)
  await page.remark.setValue('急用')
  let arrive = () => {}
  intercept(async (url, call) => {
    if (/\/submit/.test(url)) return Response.json({ message: '暂停' }, { status: 500 })
    if (!/save-or-edit/.test(url)) return
    const answer = await http(url, call)
    await new Promise<void>(resolve => (arrive = resolve))
    return answer
  })
  const before = borrowOrders.all().length
  await page.tap('提交审批')
  await page.tap('确定')
  await expect.poll(() => borrowOrders.all()).toHaveLength(before + 1)
  const { state } = history
  await lookElsewhere(async () => {
    history.replaceState(null, '') // that of the other page
    arrive()
    await allAnswered()
    expect(history.state).toBeNull()
    history.replaceState(state, '')
  })
  await endApp()
  expect((await remarkIn(create, query)).remark.element.value).toBe('急用')
})

it.each([
  ['an order', create, draft, api.submitBorrowOrderApproval],
  ['a settlement', returnEdit, { id: '14' }, api.submitReturnOrder],
])(
  'offers no step for %s that was submitted on another phone, and keeps the text',
  async (_, view, query, hand) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, query)
    await page.remark.setValue('急用')
    await person(cast.serviceAdvisor)(hand, { id: Number(query.id) })
    await page.tap('保存')
    await page.shows('状态已变化，请核对后再操作')
    expect(page.text()).not.toContain('提交审批')
    expect(page.remark.element.value).toBe('急用')
  },
)

it.each([
  ['an order', create, draft, borrowOrders, api.submitBorrowOrderApproval],
  ['a settlement', returnEdit, { id: '14' }, returnOrders, api.submitReturnOrder],
])(
  'offers no step for %s that was new here and is submitted from the drafts on another phone',
  async (_, view, query, orders, hand) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, { ...query, copy: 'true' })
    refuseOnce(/\/submit/)
    const submit = async (outcome: string) => {
      await page.tap('提交审批')
      await page.tap('确定')
      await page.shows(outcome)
    }
    await submit('暂停')
    await allAnswered()
    expect(page.text()).toContain('提交审批')
    await person(cast.serviceAdvisor)(hand, { id: orders.all().at(-1)!.id })
    await submit('状态已变化，请核对后再操作')
    await page.shows(t('record.ended'))
  },
)

it.each([
  ['an order', create, draft, borrowOrders],
  ['a settlement', returnEdit, { id: '14' }, returnOrders],
])(
  'submits %s as it was corrected after a lost answer, also after a look at another app and where the line is down',
  async (_, view, query, orders) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, query)
    const submit = async () => {
      await page.tap('提交审批')
      await page.tap('确定')
      await allAnswered()
    }
    loseAnswers(1)
    await submit()
    await page.remark.setValue('急用')
    await switchApps()
    intercept(url => (/save-or-edit/.test(url) ? Response.error() : undefined))
    await submit()
    intercept(() => {})
    await submit()
    expect(orders.get(Number(query.id))).toMatchObject({
      remark: '急用',
      status: api.orderStatus.inApproval,
    })
  },
)

it.each([
  ['an order whose save got no answer', create, draft.id, borrowOrders, () => loseAnswer(/save-or-edit/)],
  ['an order whose submission was refused', create, draft.id, borrowOrders, () => refuseOnce(/\/submit/)],
  ['a settlement whose save got no answer', returnEdit, '14', returnOrders, () => loseAnswer(/save-or-edit/)],
])(
  'submits %s as it reads there, though it was changed from the list since',
  async (_, view, id, orders, fail) => {
    await signInAs(cast.serviceAdvisor)
    const page = await remarkIn(view, { id, copy: 'true' })
    await page.remark.setValue('急用')
    const submit = async () => {
      await page.tap('提交审批')
      await page.tap('确定')
      await allAnswered()
    }
    fail()
    await submit()
    const made = orders.all().at(-1)!.id
    orders.update(made, { remark: '不急' })
    await submit()
    expect(orders.get(made)).toMatchObject({ remark: '急用', status: api.orderStatus.inApproval })
  },
)

it('goes on with a copy though its original has been deleted meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await remarkIn(create, { ...draft, copy: 'true' })
  await page.remark.setValue('急用')
  await person(cast.serviceAdvisor)(api.deleteBorrowOrder, { id: Number(draft.id) })
  await switchApps()
  expect(page.text()).toContain('提交审批')
})

it.each([
  ['an order', create, borrowOrders, demoBorrowId('draft')],
  ['a settlement', returnEdit, returnOrders, 14],
])('keeps the quantity that was entered into %s on another phone meanwhile', async (_, view, records, id) => {
  await signInAs(cast.serviceAdvisor)
  const page = await remarkIn(view, { id: String(id) })
  const [line, ...others] = records.get(id)!.lines
  const quantity = line.quantity === 1 ? 2 : 1
  records.update(id, { lines: [{ ...line, quantity }, ...others] as never })
  await page.remark.setValue('急用')
  await page.tap('保存')
  await expect.poll(() => records.get(id)!.remark).toBe('急用')
  expect(records.get(id)!.lines[0].quantity).toBe(quantity)
})

it('asks before leaving a new order once something was entered, and not about what it begins with', async () => {
  await signInAs(cast.engineer)
  const page = await mountPage(create, {})
  const phone = page.findAll('input').find(one => one.element.value)!
  expect(phone.element.value).toBe(cast.engineer.phone)
  pressBack()
  await flushPromises()
  expect(page.text()).not.toContain('数据可能会丢失')
  await page.get('textarea').setValue('备件')
  pressBack()
  await page.shows('数据可能会丢失')
})
