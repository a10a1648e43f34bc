import { expect, test, vi } from 'vitest'
import {
  addActiveOrder,
  bindOrderByVin,
  couponOrderStatus,
  getActiveOrderCouponList,
  getActiveOrderList,
  submitCancelActiveOrder,
} from '@/api/serviceStation/activeOrder'
import { asCustomInfo, blankCustomer } from '@/api/serviceStation/customer'
import { t } from '@/locale'
import { shownToast } from '@/runtime/feedback'
import { topPopup } from '@/runtime/popups'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { couponOrders } from '@server/serviceStation/activeOrder'
import { couponPackages } from '@server/serviceStation/coupons'
import { demoCustomer } from '@server/serviceStation/customers'
import { demoVin } from '@server/trucks/trucks'
import { loseAnswer, person, signInAs } from '@server/testing'
import bindVin from './bindVin.vue'
import create from './create.vue'
import detail from './detail.vue'
import list from './index.vue'

const query = { orderNo: '', status: couponOrderStatus.binding, pageNum: 1, pageSize: 1 }
/** An order, with what its form sends. */
async function stored() {
  const [order] = (await getActiveOrderList(query)).list
  const { customer, lines: itemList } = couponOrders.get(order.id)!
  return { ...order, crmInfo: asCustomInfo(customer), itemList }
}

test('an edit keeps what a colleague has changed meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id, crmInfo, remark, itemList } = await stored()
  const [{ couponConfigId, vehicleType }] = itemList
  const other = (await getActiveOrderCouponList()).find(one => one.couponConfigId !== couponConfigId)!
  const change = (address: string, quantity: number) =>
    person(cast.stationManager)(addActiveOrder, {
      id,
      crmInfo,
      remark,
      address,
      itemList: [
        { couponConfigId, vehicleType, quantity },
        { couponConfigId: other.couponConfigId, vehicleType, quantity: 1 },
      ],
    })
  await change('', 1)
  const page = await mountPage(create, { id: String(id) })
  await change('货运大道208号', 3)
  await page.get(`[aria-label="${other.couponName}数量"] [aria-label=增加]`).trigger('click')
  await page.get('[placeholder=请输入备注]').setValue('月底前绑定')
  await page.tap('保存')
  expect(await stored()).toMatchObject({
    address: '货运大道208号',
    remark: '月底前绑定',
    itemList: [{ quantity: 3 }, { quantity: 2 }],
  })
})

test('a customer who takes the place of one whom a colleague has corrected never gets his number', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id, crmInfo, address, remark, itemList } = await stored()
  const page = await mountPage(create, { id: String(id) })
  const held = { ...crmInfo, telephone: '13900000088' }
  await person(cast.stationManager)(addActiveOrder, { id, crmInfo: held, address, remark, itemList })
  await page.row('客户类型').findAll('[role=radio]').at(-1)!.trigger('click')
  await page.get('[placeholder=请输入姓名]').setValue('周德明')
  await page.get('[placeholder=请输入手机号]').setValue('13705710044')
  await page.tap('保存')
  await expect.poll(() => shownToast.value?.message).toBe(t('record.clash'))
  await page.tap('保存')
  await expect.poll(async () => (await stored()).crmInfo).toMatchObject(held)
})

test('a customer who is known is stored after a lost answer, too', async () => {
  const { orgId } = await signInAs(cast.serviceAdvisor)
  const { id } = await stored()
  const page = await mountPage(create, { id: String(id) })
  await page.row('客户类型').findAll('[role=radio]').at(-1)!.trigger('click')
  const { customerName, phone, idNo } = demoCustomer(orgId, 'person')
  await page.get('[placeholder=请输入姓名]').setValue(customerName)
  await page.get('[placeholder=请输入手机号]').setValue(phone)
  loseAnswer(/coupon-order.add/)
  await page.tap('保存')
  await page.shows('操作失败')
  await page.tap('保存')
  await page.shows('保存成功')
  expect((await stored()).crmInfo).toMatchObject({ personName: customerName, personIdCard: idNo })
})

test('another customer, typed before a restart, doesn’t come back with the identity number of the first', async () => {
  const { orgId } = await signInAs(cast.serviceAdvisor)
  const { id } = await stored()
  const { customerName, phone, idNo } = demoCustomer(orgId, 'person')
  const crmInfo = {
    ...blankCustomer('INDIVIDUAL'),
    personName: customerName,
    telephone: phone,
    personIdCard: idNo,
  }
  const { address, remark, itemList } = await stored()
  await addActiveOrder({ id, crmInfo, address, remark, itemList })
  const open = () => mountPage(create, { id: String(id) })
  const page = await open()
  const fields = (one: typeof page) =>
    ['姓名', '身份证号', '手机号'].map(name => one.row(name).get('input').element.value)
  expect(fields(page)).toEqual([customerName, idNo, phone])
  await page.row('姓名').get('input').setValue('孙明')
  await page.row('身份证号').get('input').setValue('330106198503120017')
  await endApp()
  expect(fields(await open())).toEqual(['孙明', '', phone])
})

test('an edit keeps a coupon that was ordered for two models', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id, crmInfo, itemList: before } = await stored()
  const [{ couponConfigId, vehicleType }] = before
  const itemList = [vehicleType, 'DUMPER'].map((type, nth) => ({
    couponConfigId,
    vehicleType: type,
    quantity: nth + 1,
  }))
  await addActiveOrder({ id, crmInfo, address: '', remark: '', itemList })
  const page = await mountPage(create, { id: String(id) })
  await page.get('[placeholder=请输入备注]').setValue('月底前绑定')
  await page.tap('保存')
  expect(await stored()).toMatchObject({ remark: '月底前绑定', itemList })
})

test("a wrong truck can be corrected until the customer consents, also the last coupon's", async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(list)
  await page.shows('待客户确认')
  const card = page.card('待客户确认')
  expect(card.findAll('button').map(one => one.text())).toContain('绑定')
})

test('an order that a colleague has cancelled meanwhile can be read, but no longer saved', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = await stored()
  const page = await mountPage(create, { id: String(id) })
  await page.get('[placeholder=请输入备注]').setValue('月底前绑定')
  await person(cast.stationManager)(submitCancelActiveOrder, { id, remark: '重复' })
  await page.tap('保存')
  await expect.poll(() => page.texts('button')).not.toContain('保存')
  expect(page.get<HTMLInputElement>('[placeholder=请输入备注]').element.value).toBe('月底前绑定')
})

test('no coupon is bound any more once a colleague has cancelled its order', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = await stored()
  const page = await mountPage(bindVin, { id: String(id) })
  const offered = () => page.texts('button')
  await expect.poll(offered).toContain('绑定')
  await person(cast.stationManager)(submitCancelActiveOrder, { id, remark: '重复' })
  await switchApps()
  await expect.poll(offered).not.toContain('绑定')
  expect(page.text()).toContain('已取消')
})

test('the sheet for a VIN closes when a colleague has bound the coupon meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id, couponOrderItemDTOList } = await stored()
  const { issueCode } = couponOrderItemDTOList.at(-1)!.couponIssueDTOList.at(-1)!
  const page = await mountPage(bindVin, { id: String(id) })
  await page.tap('绑定')
  await page.get('[placeholder=请输入车架号]').setValue(demoVin(7101))
  await person(cast.stationManager)(bindOrderByVin, { vin: demoVin(7102), issueCode })
  await page.tap('确认')
  await page.shows('该优惠券已绑定')
  await expect.poll(() => topPopup()).toBeUndefined()
})

test('the ways of paying close when a colleague has cancelled the order meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await getActiveOrderList({ ...query, status: couponOrderStatus.toPay, pageSize: 10 })
  const { id } = list.find(order => order.payWay == null)!
  const page = await mountPage(detail, { id: String(id) })
  await page.tap('选择支付方式')
  await expect.poll(() => page.findAll('[role=option]').length).toBeGreaterThan(0)
  await page.get('[role=option]').trigger('click')
  await person(cast.stationManager)(submitCancelActiveOrder, { id, remark: '重复' })
  await page.tap('确认支付')
  await page.shows('该订单当前不能支付')
  await expect.poll(() => topPopup()).toBeUndefined()
  await page.shows('取消原因重复')
})

test('a VIN that was being typed for a coupon is there again after the phone has ended the app, for that one alone', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = await stored()
  async function open(place: number) {
    const page = await mountPage(bindVin, { id: String(id) })
    const buttons = await vi.waitUntil(() => {
      const found = page.findAll('button').filter(one => one.text() === '绑定')
      return found.length > 1 && found
    })
    await buttons[place].trigger('click')
    return page.get<HTMLInputElement>('[placeholder=请输入车架号]')
  }
  await (await open(0)).setValue('LKVTR6E40T')
  await endApp()
  expect((await open(1)).element.value).toBe('')
  await endApp()
  expect((await open(0)).element.value).toBe('LKVTR6E40T')
})

test('between two campaigns the form says that nothing is for sale', async () => {
  await signInAs(cast.serviceAdvisor)
  for (const { id } of couponPackages.all()) couponPackages.remove(id)
  const page = await mountPage(create)
  await page.shows('暂无活动商品')
  expect(page.findAll('button').some(one => one.text() === '保存')).toBe(false)
})
