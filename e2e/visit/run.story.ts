/*
 * Plays visits through the detail page, from departure over start and talk to the end, and around
 * it the trip home, a missing position, a customer created late, a hotline call and the check of a
 * customer's voice. Each story finds a fitting visit or customer through the backend, acts on the
 * phone, and often reads the visit back to see what was stored. The shared steps each expect the
 * page to be at the right stage already.
 */
import { salesBook } from '@/api/marketing/crm'
import { salesVisitApi } from '@/api/marketing/visits'
import { hold } from '@e2e/runtime/slowServer'
import { cast, expect, spare, test, today, type Ask } from '@e2e/support'
import { addPhoto, confirmEnd, depart, tellTalk } from './steps'
import { aVisit } from './visits'

const page3 = '/marketing/crm/visit/detail/index'
const chen = cast.salesperson
const position = { longitude: 120.15, latitude: 30.27 }
const detail = (ask: Ask, id: number) => ask(salesVisitApi.newVisitDetail, { id })

/**
 * Fetches the details of the listed visits all at once and takes the first that fits. The status
 * is tested again on the detail, since it can differ from the one the list was asked for: in the
 * story of the failed save, a visit listed under 1 has 0 in its detail.
 */
async function underWay(ask: Ask, visitType: number) {
  const { data } = await ask(salesVisitApi.visitList, { status: 2, pageNum: 1, pageSize: 50 })
  const visits = await Promise.all(data.list.map(({ id }) => detail(ask, id)))
  return visits.find(one => one.version === 3 && one.visitType === visitType && one.status === 2)!.id!
}

// The position has to be set before a page asks for it; a story that needs another one overrides
// this before signing in.
test.beforeEach(({ phone }) => phone.simulate({ position }))

test('an offline visit runs from the customer to its end @plain', async ({ phone, backend }) => {
  const ask = backend.as(chen)
  const { list } = await ask(salesBook.getCustomerList, { customerCate: 1, pageNum: 1, pageSize: 50 })
  const records = await Promise.all(list.map(({ id }) => ask(salesBook.companyDetail, { id })))
  // The list rows are not enough here: the next visit time is read from each customer's own
  // detail.
  const customer = records.find(one => !one.nextVisitTime)!
  await phone.signIn(chen, '/marketing/crm/client/index')
  await phone.search(customer.name)
  await expect(phone.card(customer.name)).toHaveCount(1) // until the search is answered, his fleets name him too
  await phone.button('立即拜访', phone.card(customer.name)).click()
  await phone.choose('线下拜访')
  await expect(phone.row('客户名称')).toContainText(customer.name)
  await phone.pick('联系人', '137')
  await phone.pick('拜访日期')
  await phone.pick('目的', '试驾邀约')
  await phone.tap('保存')
  await phone.expectToast('拜访创建成功')

  // The address is filled in after the page has located the phone, so leaving before that would
  // send an empty one. The later stages wait for the same reason.
  await expect(phone.field('出发详细地址')).not.toHaveValue('')
  await depart(phone)
  await phone.answer('是否自驾', '自驾')
  await phone.expectToast('出发拜访成功')

  await expect(phone.field('开始详细地址')).not.toHaveValue('')
  // Tapped once too early on purpose, to see that a visit can't start without a photo.
  await phone.tap('开始拜访')
  await phone.expectToast('请拍现场照片')
  await addPhoto(phone)
  await phone.tick('需求车辆类型', '重卡需求')
  await phone.tap('开始拜访')
  await phone.answer('请确定是否开始拜访')

  await phone.tap('添加中途打卡点')
  await expect(phone.field('打卡详细地址')).not.toHaveValue('')
  await phone.fill({ 打卡事由: '查看停车场', 打卡详细地址: '东门停车场' })
  // The search for the button is kept within the dialog, so that the photo goes to this stop and
  // not to the visit behind it.
  await addPhoto(phone, phone.dialog('打卡事由'))
  await phone.tap('确认打卡')
  await phone.expectToast('添加成功')

  await tellTalk(phone)
  await phone.tap('拜访结束')
  await confirmEnd(phone, '否')
  await phone.expectPage('/marketing/crm/visit/endVisitSuccess')

  const { id } = await aVisit(ask, { status: 3, nameOrPhone: customer.name })
  const visit = await detail(ask, id)
  // The simulated position never changes, so departure, start and end must all carry the same
  // coordinates.
  expect(visit).toMatchObject({
    status: 3,
    departAddress: position,
    startAddress: position,
    endAddress: position,
  })
  // The typed part follows the district directly, with no space between; the address of the trip
  // home below does have one.
  expect(visit.midPoints![0].address.fullAddress).toMatch(/区东门停车场$/)
  // The chosen activity is put in front of the typed talk in the stored remark.
  expect(visit.visitedRemark).toMatch(/^活动内容：商务洽谈/)

  await phone.tap('去完善客户信息')
  await phone.tab('拜访记录').click()
  await expect(phone.text('客户计划明年更新十台牵引车')).toBeVisible()
  await phone.openTile('个人日报')
  await expect(phone.row('线下拜访').filter({ hasText: customer.name })).toBeVisible()
})

test("the trip home after the day's last visit has to end before the next departure", async ({
  phone,
  backend,
}) => {
  spare('restart', 'the phone is located anew')
  const ask = backend.as(chen)
  await phone.signIn(chen, page3, { id: await underWay(ask, 1) })
  await tellTalk(phone)
  await phone.tap('拜访结束')
  // Saying that this was the last visit of the day is what leads to the trip home; the story above
  // answers no and lands on the success page.
  await confirmEnd(phone, '是')
  await phone.expectPage('/marketing/crm/visit/detail/startReturning')
  await phone.openTile('拜访列表')
  await expect(phone.card('回程中')).toBeVisible()

  const next = await aVisit(ask, { status: 1 }, one => one.visitType === 1)
  await phone.open(page3, { id: next.id })
  await expect(phone.field('出发详细地址')).not.toHaveValue('')
  await depart(phone)
  // The departure is not carried out but diverted to the open trip home, so it has to be made
  // again further down.
  await phone.answer('您上一段拜访的回程还未结束，请先前往结束再开始新的拜访', '前往结束')
  await phone.tap('回程结束')
  await phone.tick('是否为前往', '否')
  await expect(phone.field('回程详细地址')).not.toHaveValue('')
  await phone.fill({ 回程详细地址: '自家小区' })
  // Listens before the tap, as a request sent in between would be missed.
  const sent = phone.page.waitForRequest(/finishReturnTrip/)
  await phone.tap('结束')
  expect((await sent).postDataJSON().returnTripAddress.fullAddress).toMatch(/区 自家小区$/)
  await phone.expectToast('提交成功')
  await phone.expectPage('/marketing/crm/visit/index')

  await phone.open(page3, { id: next.id })
  await expect(phone.field('出发详细地址')).not.toHaveValue('')
  await depart(phone)
  await phone.answer('是否自驾', '非自驾')
  await phone.expectToast('出发拜访成功')
})

test('without a position a region picked by hand serves, and a failed save sends no step', async ({
  phone,
  backend,
}) => {
  spare('restart', 'the phone is located anew')
  const ask = backend.as(chen)
  const { id } = await aVisit(ask, { status: 1 }, one => one.visitType === 1)
  // Overrides the position set before each story, so no address is filled in and the region must
  // be picked.
  await phone.simulate({ position: 'refused' })
  await phone.signIn(chen, page3, { id })
  await phone.tap('出发拜访')
  await phone.expectToast('请选择出发地省市区')
  await phone.pick('出发地址')
  await phone.fill({ 出发详细地址: '公司门口' })

  // Fails just one save, so the second departure below gets through without lifting the rule.
  await backend.rule({ path: 'newVisitUpdate', status: 500, times: 1 })
  await depart(phone)
  await phone.answer('是否自驾', '自驾')
  // Any text will do; what counts is that the visit still has status 0, so no departure was
  // recorded after the failed save.
  await phone.expectToast(/./)
  expect((await detail(ask, id)).status).toBe(0)

  await depart(phone)
  await phone.answer('是否自驾', '自驾')
  await phone.expectToast('出发拜访成功')
  // With a region picked by hand the coordinates are stored as empty strings, not left out.
  expect((await detail(ask, id)).departAddress).toMatchObject({
    address: '公司门口',
    longitude: '',
    latitude: '',
  })
})

test('a cold visit gets its customer once', async ({ phone, backend }) => {
  const ask = backend.as(chen)
  const id = await underWay(ask, 5)
  await phone.signIn(chen, page3, { id })
  await phone.tap('拜访结束')
  await phone.expectToast('请创建客户')

  await phone.tap('创建客户')
  await phone.choose('车队客户')
  await phone.expectPage('/marketing/crm/client/createCustom')
  const contactInfos = [{ name: '钱卫东', phone: '13705711111' }]
  // Stands in for filling in the form: the customer is added through the backend, and the answer
  // is stored where the visit page looks for it on the way back.
  await phone.store({
    createCustomerSuccess: await ask(salesBook.addCustomer, {
      customerCate: 2,
      name: '路边车队',
      contactInfos,
    }),
  })
  await phone.pressBack()
  // Until the visit is saved the customer can still be taken off; after saving the button is gone,
  // which makes the choice final.
  await expect(phone.button('删除客户')).toBeVisible()

  await phone.pick('拜访对象', '钱卫东')
  await phone.tick('是否下次拜访', '否')
  await phone.tap('保存')
  await phone.expectToast('编辑成功')
  await expect(phone.button('删除客户')).toBeHidden()
  expect((await detail(ask, id)).customerName).toBe('路边车队')
})

test('a hotline visit tells its first call late, and is locked at noon of the next day', async ({
  phone,
  backend,
  clock,
}) => {
  const ask = backend.as(chen)
  const { id, customerName } = await aVisit(ask, { is400: '1', status: 1 })
  // Asks anew on each call, because the number is masked before the visit ends and readable
  // afterwards.
  const listedPhone = async () =>
    (await ask(salesBook.getCustomerList, { nameOrPhone: customerName, pageNum: 1, pageSize: 1 })).list[0]
      .phone
  expect(await listedPhone()).toContain('****')

  await phone.signIn(chen, '/marketing/crm/visit/index', { search400: 1 })
  await phone.card(customerName).click()
  // The first report of the call fails, so the phone keeps it in lateNotes; the reload then sends
  // it.
  await backend.rule({ path: 'recordCall', status: 500, times: 1 })
  await phone.tap('呼叫')
  await expect.poll(() => phone.stored('lateNotes')).toHaveLength(1)
  const [call] = await phone.stored('lateNotes')
  await phone.reload()
  // The response time must be that of the call itself, not of the later sending. It is polled
  // because the reload doesn't wait for the note to arrive.
  await expect.poll(async () => (await detail(ask, id)).responseTime).toBe(call.params.contractTime)

  await phone.tick('是否下次拜访', '否')
  await phone.tick('是否有购车意愿', '暂定')
  await phone.fill({ 今日拜访总结: '已回电，客户下月再议' })
  await phone.tap('拜访结束')
  await phone.answer('请确定是否拜访结束')
  await phone.tap('返回拜访详情')
  expect(await listedPhone()).not.toContain('****')
  await expect(phone.button('保存')).toBeVisible()

  // 86,400,000 ms are 24 hours, so the clock stands at 12:01 tomorrow, one minute past the lock.
  // The reload lets the page judge the new time.
  await clock.set(new Date(`${today} 12:01`).getTime() + 86_400_000)
  await phone.reload()
  await expect(phone.text('已回电，客户下月再议')).toBeVisible()
  await expect(phone.button('保存')).toBeHidden()
})

test('a voice is checked before the end, and then handled', async ({ phone, page, backend }) => {
  spare(['lost', 'once'], 'waits for a dialog that only shows during a request')
  await phone.signIn(chen, page3, { id: await underWay(backend.as(chen), 1) })
  await phone.tick('是否有客户声音', '是')
  await phone.tap('拜访结束')
  await phone.expectToast('请选择声音类型')
  await phone.pick('声音类型')
  await phone.pick('产品大类')
  await phone.tick('是否求助', '否')
  // A remark about the weather is off the subject, so the check sends the user back to edit it.
  await phone.fill({ 声音原文: '今天天气不错' })
  await phone.tap('拜访结束')
  await phone.answer('声音原文未涉及', '返回修改')

  const voice = '两台牵引车入冬后续航下降了三成，希望尽快上门检查'
  await phone.fill({ 声音原文: voice })
  // Held before the tap, so that the dialog shown during the request stays long enough to be seen;
  // without the release the end would never be reached.
  const check = await hold(page, 'checkSoundQuality')
  await phone.tap('拜访结束')
  await expect(phone.dialog('客户声音质量检查中')).toBeVisible()
  await check.release()
  await confirmEnd(phone, '否')
  await phone.tap('返回拜访详情')
  await phone.row('处理进度').click()
  await expect(phone.text(`内容：${voice}`)).toBeVisible()
})
