import * as api from '@/api/serviceStation/borrowOrder'
import { getPartsInventoryList } from '@/api/serviceStation/stock'
import { getMyBorrowStatic } from '@/api/serviceStation/workbench'
import { cast, expect, orgs, spare, test, type Phone } from '@e2e/support'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'

const lin = cast.serviceAdvisor
const page = { pageNum: 1, pageSize: 50 }
const own = { statusList: [], onlyMine: true, ...page }

async function hand(phone: Phone, toast: string) {
  await phone.tap('提交审批')
  await phone.answer('提交后将无法修改')
  await phone.expectToast(toast)
}

test('parts are borrowed, until the warehouse has no more', async ({ phone, backend }) => {
  const ask = backend.as(lin)
  const left = async () =>
    (await ask(getPartsInventoryList, { materialNo: 'KV100200', franchiseeId: orgs.warehouse.id, ...page }))
      .list[0].inventory
  const held = async () => (await ask(getMyBorrowStatic)).data!.toBeReturnQuantity
  const [stock, before] = [await left(), await held()]
  await phone.signIn(lin, '/serviceStation/borrowOrder/create')
  await phone.pick('供应商仓库', '北岭中心库')
  await phone.pick('收货地址')
  await phone.fill({ 联系电话: lin.phone, 详细地址: '西园路18号', 请输入备注: '备件' })
  await phone.tap('提交审批')
  await phone.expectToast('请添加借件配件')
  await phone.tap('添加配件')
  for (const name of ['机油滤清器 A型', '柴油滤清器 A型'])
    await phone.page.getByRole('checkbox', { name }).click()
  await phone.tap('确定（2）')
  await phone.field('借件数量').first().fill(String(stock))
  await hand(phone, '提交成功')
  await phone.expectPage('/serviceStation/borrowOrder/index')

  const [order] = (await ask(api.borrowOrderListAll, { ...own, statusList: [20] })).list
  const second = demoBorrowId('draft')
  await ask(api.submitBorrowOrderApproval, { id: second })
  await phone.signIn(cast.headquarters, '/serviceStation/borrowOrder/detail', { id: order.id })
  const edge = async (text: string) => (await phone.text(text).boundingBox())!.x
  expect(await edge('审批意见')).toBe(await edge('审批操作'))
  await phone.tap('提交审批')
  await phone.expectToast('审批通过')
  await expect(phone.text('借用中')).toBeVisible()
  expect([await left(), await held()]).toEqual([0, before + stock + 1])

  await phone.relaunch('/serviceStation/borrowOrder/detail', { id: second })
  await phone.tap('提交审批')
  await expect(phone.dialog('校验失败')).toContainText('库存不足')

  await phone.relaunch('/serviceStation/borrowOrder/index')
  await phone.relaunch('/svcdesk/checkTravelTicket/index')
  await expect(phone.page.locator('.page-top'), 'the period of another page').toHaveCSS('top', '0px')
})

test('a refused submission is tried again with the same order', async ({ phone, backend }) => {
  spare('once', 'makes a request fail itself')
  spare('restart', 'begins the copy anew, and the first lies among the drafts')
  const count = async () => (await backend.as(lin)(api.borrowOrderListAll, own)).total
  const before = await count()
  await backend.rule({ path: 'borrow/submit', status: 400, body: { message: '审批服务繁忙' }, times: 1 })
  await phone.signIn(lin, '/serviceStation/borrowOrder/create', { id: demoBorrowId('draft'), copy: 'true' })
  await hand(phone, '审批服务繁忙')
  await expect(phone.field('联系电话')).toHaveValue(lin.phone)
  await hand(phone, '提交成功')
  expect(await count()).toBe(before + 1)
})

test('a draft that is sent from its own page leads back to its list', async ({ phone, backend }) => {
  spare('restart', 'the way back is longer after one')
  const draft = await backend.as(lin)(api.borrowOrderDetail, { id: demoBorrowId('draft') })
  await phone.signIn(lin, '/pages/index')
  await phone.open('/serviceStation/borrowOrder/index')
  await phone.card(draft.borrowNo).click()
  await phone.tap('编辑')
  await hand(phone, '提交成功')
  await phone.expectPage('/serviceStation/borrowOrder/index')
  await phone.pressBack()
  await phone.expectPage('/pages/index')
})

test('a settlement that is given up on its own page leads back to its list', async ({ phone, backend }) => {
  spare('restart', 'the way back is longer after one')
  const { list } = await backend.as(lin)(api.returnOrderList, { ...own, statusList: [api.orderStatus.draft] })
  await phone.signIn(lin, '/pages/index')
  await phone.open('/serviceStation/borrowOrder/returnList')
  await phone.card(list[0].returnNo!).click()
  await phone.tap('废弃')
  await phone.answer('确认废弃核销单')
  await phone.expectPage('/serviceStation/borrowOrder/returnList')
  await phone.pressBack()
  await phone.expectPage('/pages/index')
})

test('two of five are settled as lost', async ({ phone, backend }) => {
  await phone.signIn(lin, '/serviceStation/borrowOrder/returnEdit', { borrowId: demoBorrowId('lent') })
  for (const rows of [3, 2]) {
    await expect(phone.button('移除')).toHaveCount(rows)
    await phone.button('移除').first().click()
    await phone.answer('确认删除该配件吗？')
  }
  await phone.fill({ 本次核销数量: 2 })
  await phone.pick('核销类型', '货损/丢件核销')
  await phone.tap('提交审批')
  await phone.expectToast('请上传OA报告')
  await phone.addPhoto()
  await hand(phone, '提交成功')

  async function expectIn(list: 'inventory' | 'myBorrow', text: string) {
    await phone.relaunch(`/serviceStation/borrowOrder/${list}`)
    await phone.search('雨刮片')
    await expect(phone.card(list === 'inventory' ? '林晓航' : '雨刮片')).toContainText(text)
  }
  await expectIn('inventory', '归还中：2')
  await backend.decide('核销单')
  await expectIn('myBorrow', '货损丢失：2')
  await expectIn('inventory', '货损丢失：2')
})
