import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import {
  borrowOrderList,
  borrowOrderMaterialList,
  orderStatus,
  returnOrderList,
  returnTypes,
  saveOrEditReturnOrder,
} from '@/api/serviceStation/borrowOrder'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { shownModals } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { chooseInBrowser, photo } from '@/testing/files'
import { mountPage } from '@/testing/page'
import { sumOf, times, yuan } from '@/utils/money'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { demoBorrowId, type DemoBorrowing } from '@server/serviceStation/borrowOrder/cast'
import { intercept, signInAs } from '@server/testing'
import { attachCode } from './lines'
import { loadBorrowing, loadSaved, lostType } from './returnForm'
import BorrowingSheet from './BorrowingSheet.vue'
import returnEdit from './returnEdit.vue'

test('after a refusal the form shows what is left to settle', async () => {
  await signInAs(cast.serviceAdvisor)
  const borrowId = demoBorrowId('lent')
  const page = await mountPage(returnEdit, { borrowId: String(borrowId) })
  const { rows } = await loadBorrowing(borrowId)
  const left = () => page.text().match(/待核销: \d+/)?.[0]
  expect(left()).toBe(`待核销: ${rows[0].toBeReturnQuantity}`)

  const total = yuan(sumOf(rows, row => times(row.currentReturnQuantity, row.price)))
  expect(page.text()).toContain(`件 / ${total}添加配件`)

  const type = String(returnTypes.givenBack)
  const materialItems = [{ materialNo: rows[0].materialNo, quantity: 1, busiAttachDTOList: [] }]
  await saveOrEditReturnOrder({ borrowId, type, remark: '', busiAttachDTOList: [], materialItems })
  await page
    .findAll('[role=button]')
    .find(row => row.text().startsWith('核销类型'))!
    .trigger('click')
  await page.choice('归还配件').trigger('click')
  await page.tap('保存')
  await expect.poll(left).toBe(`待核销: ${rows[0].toBeReturnQuantity - 1}`)
  expect(page.text()).toContain(`件 / ${total}添加配件`)
})

test('the order to settle is chosen by whichever id its server names', async () => {
  await signInAs(cast.serviceAdvisor)
  intercept(url => {
    if (!url.includes(borrowOrderList.path)) return
    const rowOf = (name: DemoBorrowing) => ({ borrowId: demoBorrowId(name), borrowNo: name })
    return Response.json({ data: [rowOf('overdue'), rowOf('lent')] })
  })
  const page = await mountPage(returnEdit)
  await page.row('借件单').trigger('click')
  await vi.waitUntil(() => page.choice('lent'))
  await page.choice('lent').trigger('click')
  await page.shows((await loadBorrowing(demoBorrowId('lent'))).borrowing.borrowNo)
})

test('the parts to settle are known by whichever names their server uses', async () => {
  await signInAs(cast.serviceAdvisor)
  const line = { materialCode: 'KV100200', unitPrice: 45.5, mainPicUrl: '/a.png', availableQuantity: 2 }
  intercept(url => (url.includes(borrowOrderMaterialList.path) ? Response.json({ data: [line] }) : undefined))
  const { rows } = await loadBorrowing(demoBorrowId('lent'))
  expect(rows).toMatchObject([{ materialNo: 'KV100200', price: 45.5, materialPic: '/a.png' }])
})

test('a copy can settle what the copied order leaves, whose quantities it shows', async () => {
  await signInAs(cast.serviceAdvisor)
  const waiting = { statusList: [orderStatus.inApproval], onlyMine: true, pageNum: 1, pageSize: 1 }
  const [{ id, borrowId }] = (await returnOrderList(waiting)).list
  const { rows } = await loadSaved(id, true)
  const { rows: left } = await loadBorrowing(borrowId)
  expect(rows).toMatchObject([{ currentReturnQuantity: 1, toBeReturnQuantity: 3 }])
  expect(left).toContainEqual(
    expect.objectContaining({ materialNo: rows[0].materialNo, toBeReturnQuantity: 3 }),
  )
})

test('a part that was taken out of a saved settlement can be put back', async () => {
  await signInAs(cast.serviceAdvisor)
  const borrowId = demoBorrowId('lent')
  const [{ materialNo, materialName, toBeReturnQuantity }] = (await loadBorrowing(borrowId)).rows
  const id = await saveOrEditReturnOrder({
    borrowId,
    type: String(returnTypes.givenBack),
    remark: '',
    busiAttachDTOList: [],
    materialItems: [{ materialNo, quantity: toBeReturnQuantity, busiAttachDTOList: [] }],
  })
  const page = await mountPage(returnEdit, { id: String(id) })
  await page.tap('移除')
  await page.tap('确定')
  expect(page.text()).not.toContain(materialName)
  await page.tap('添加配件')
  await page.choice(materialName).trigger('click')
  await page.shows(`待核销: ${toBeReturnQuantity}`)
})

test('a second report has a name of its own', async () => {
  await signInAs(cast.serviceAdvisor)
  const borrowId = demoBorrowId('lent')
  const { rows } = await loadBorrowing(borrowId)
  const files = { attachCode, attachName: '报告.pdf', attachUrlList: ['甲', '乙'].map(demoPhoto) }
  const id = await saveOrEditReturnOrder({
    borrowId,
    type: lostType,
    remark: '',
    busiAttachDTOList: [files],
    materialItems: [{ materialNo: rows[0].materialNo, quantity: 1, busiAttachDTOList: [] }],
  })
  const { reports } = await loadSaved(id, false)
  expect(reports.map(({ fileName }) => fileName)).toEqual(['报告.pdf', 'OA报告2'])
})

test('the report of lost parts is there again after another type was tapped by mistake', async () => {
  await signInAs(cast.serviceAdvisor)
  const borrowId = demoBorrowId('lent')
  const page = await mountPage(returnEdit, { borrowId: String(borrowId) })
  async function chooseType(name: string) {
    const named = (role: string, text: string) =>
      page.findAll(`[role=${role}]`).find(one => one.text().startsWith(text))!
    await named('button', '核销类型').trigger('click')
    await named('option', name).trigger('click')
  }
  const reports = () => page.getComponent(PhotoGrid).props('photos')!
  await chooseType('货损')
  reports().push({ url: demoPhoto('报告'), fileName: '报告.pdf' })
  await chooseType('归还配件')
  await chooseType('货损')
  expect(reports()).toHaveLength(1)
})

test('what was entered stays when the same borrow order is tapped once more', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(returnEdit, { borrowId: String(demoBorrowId('lent')) })
  const quantity = page.get<HTMLInputElement>('[inputmode=numeric]')
  await quantity.setValue('1')
  await quantity.trigger('change')
  page.getComponent(BorrowingSheet).vm.$emit('choose', demoBorrowId('lent'))
  await flushPromises()
  expect(quantity.element.value).toBe('1')
})

test('what was entered stays when another borrow order is tapped by mistake', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(returnEdit, { borrowId: String(demoBorrowId('lent')) })
  const quantity = page.get<HTMLInputElement>('[inputmode=numeric]')
  await quantity.setValue('1')
  await quantity.trigger('change')
  page.getComponent(BorrowingSheet).vm.$emit('choose', 0)
  await flushPromises()
  await page.tap('取消')
  expect(quantity.element.value).toBe('1')
})

test('whoever leaves while a photo is lost is asked once', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(returnEdit, { borrowId: String(demoBorrowId('lent')) })
  intercept(url => (url.includes('upload') ? Response.error() : undefined))
  await page.get('[aria-label=添加照片]').trigger('click')
  await page.tap('从相册选择')
  await chooseInBrowser(photo())
  await expect.poll(() => page.find('[aria-label=重新上传]').exists()).toBe(true)
  pressBack()
  await flushPromises()
  await page.tap('确定')
  expect(shownModals).toEqual([])
})
