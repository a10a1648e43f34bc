/*
 * Takes visits without a version, of version 1 and of version 2 through the phone's pages, for
 * domestic, international and tenant marketing. A test makes its visit in the old form, gets a
 * demo visit's id from earlierVisit or uses a fixed demo id. It then works the page by its visible
 * labels, with the helpers at the top, and finally reads the record back through the API or checks
 * which page the ending has led to. The address fields depend on the position that is simulated
 * before the page opens.
 */
import { internationalVisitApi } from '@/api/gcustomer/visits'
import { salesBook } from '@/api/marketing/crm'
import { salesVisitApi } from '@/api/marketing/visits'
import { demoVisitIds, tenantVisitApi } from '@/api/tenantMarketing/crm'
import { cast, expect, spare, test, today, type Phone } from '@e2e/support'
import { internationalCast } from '@server/gcustomer/cast'
import { hangzhou } from '@server/marketing/cast'
import { tenantCast } from '@server/tenantMarketing/cast'
import { earlierVisit } from './visits'

const chen = cast.salesperson

/**
 * Counting first makes this work in a grid that already holds pictures. Waiting for one more keeps
 * the next step from starting before the new picture is shown.
 */
async function addPhoto(phone: Phone) {
  const photos = phone.page.locator('.photo-grid .picture img')
  const before = await photos.count()
  await phone.addPhoto(phone.button('添加照片').last())
  await expect(photos).toHaveCount(before + 1)
}

/**
 * The question repeats the button's own label: 出发拜访 asks 请确定是否出发拜访. Only buttons that ask this
 * directly after the tap can go through here.
 */
async function step(phone: Phone, name: string) {
  await phone.tap(name)
  await phone.answer(`请确定是否${name}`)
}

/**
 * Tests call this just before they fill in what is missing, so the same button shows first the
 * complaint and later the success.
 */
async function refused(phone: Phone, button: string, complaint: string) {
  await phone.tap(button)
  await phone.expectToast(complaint)
}

/**
 * The address fills in after the page has opened, so a step that needs it has to wait for a value.
 * The assertion's promise is returned, and callers must await it.
 */
const located = (phone: Phone, label: string) => expect(phone.field(label)).not.toHaveValue('')

/**
 * 约定了试驾时间 is looked for again by the tests that call this, so the text can't be changed here
 * alone.
 */
async function tellResults(phone: Phone) {
  await phone.tick('目的1是否达成', '已达成')
  await phone.tick('是否有收获', '有收获')
  await phone.fill({ 请输入结果与反馈: '客户同意试驾', 请输入此次拜访的收获: '约定了试驾时间' })
}

// The test abroad replaces this position with its own before it signs in.
test.beforeEach(({ phone }) => phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } }))

test('a visit of version 1 runs from the old form to its end, and is completed afterwards', async ({
  phone,
  backend,
}) => {
  spare('restart', 'what is ticked in a list is ticked again')
  test.slow()
  const ask = backend.as(chen)
  await ask(salesBook.addCustomer, {
    customerCate: 2,
    name: '老街车队',
    contactInfos: [{ name: '钱卫东', phone: '13705711111' }],
    ...hangzhou,
    address: '老街1号',
  })
  await phone.signIn(chen)
  await phone.openTile('添加拜访（旧版）')
  await phone.row('客户名称').click()
  await phone.search('老街车队')
  await phone.card('老街车队').getByRole('heading').click()
  await phone.tap('确定')
  await expect(phone.row('联系人')).toContainText('钱卫东')
  await phone.pick('拜访日期')
  await refused(phone, '保存', '拜访目的不能为空')
  await phone.fill({ 请输入此次目的: '邀请试驾' })
  await phone.tap('保存')
  await phone.expectToast('拜访创建成功')

  await located(phone, '出发详细位置')
  await step(phone, '出发拜访')
  await phone.expectToast('出发拜访成功')
  await located(phone, '开始拜访详细地址')
  await refused(phone, '开始拜访', '请拍现场照片')
  await addPhoto(phone)
  // step() doesn't fit here, because the question about the kind of demand comes between the tap
  // and the confirmation.
  await phone.tap('开始拜访')
  await phone.dialog('需求类型').getByRole('radio', { name: '重卡需求' }).click()
  await phone.answer('请选择此次拜访所对应客户的需求类型')
  await phone.answer('请确定是否开始拜访')
  await phone.expectToast('开始拜访成功')

  await located(phone, '结束拜访详细地址')
  await refused(phone, '拜访结束', '请选择购车意愿')
  await phone.tick('是否有购车意愿', '无意向')
  await addPhoto(phone)
  await step(phone, '拜访结束')
  await phone.answer('是否需要前往完善客户信息', '否')
  await phone.expectPage('/marketing/crm/visit/endVisitSuccess')

  await phone.openTile('拜访列表')
  await phone.search('老街车队')
  await phone.card('老街车队').getByRole('heading').click()
  // With its two spaces the text is 51 characters long and is still refused, so only the 49
  // between them count.
  await phone.fill({ 今日拜访总结: ` ${'谈'.repeat(49)} ` })
  await refused(phone, '保存', '今日拜访总结不能少于50字')
  await phone.fill({ 今日拜访总结: '谈'.repeat(50) })
  // At exactly 50 characters the complaint moves on to the next missing entry, which shows that 50
  // are enough.
  await refused(phone, '保存', '请选择目的是否达成')
  await tellResults(phone)
  await refused(phone, '保存', '请选择下一步措施时间')
  await phone.pick('下一步措施时间')
  await phone.fill({ 具体措施: '安排试驾车' })
  await phone.tap('保存')
  await phone.expectToast('编辑成功')

  // This test has created the customer and a single visit for it, so the first row is that visit.
  const { data } = await ask(salesVisitApi.visitList, { nameOrPhone: '老街车队', pageNum: 1, pageSize: 1 })
  const visit = await ask(salesVisitApi.newVisitDetail, { id: data.list[0].id })
  // selfDrive stays empty because nothing on the way through version 1 asked about driving.
  expect(visit).toMatchObject({ version: 1, status: 3, isWeight: 1, selfDrive: '' })
  await phone.open('/marketing/crm/client/customDetail', { customId: visit.customerId!, customerCate: 2 })
  await phone.tab('拜访记录').click()
  await expect(phone.text(/收获：\s*约定了试驾时间/)).toBeVisible()
})

/**
 * Expects the page of a visit under way and meets the complaints in the order in which the page
 * raises them: intention, time, number of vehicles. The answer to the last question decides where
 * the user lands, so the caller checks that page.
 */
async function endFlat(phone: Phone, answer: '是' | '否') {
  await located(phone, '结束拜访详细地址')
  await refused(phone, '拜访结束', '请选择购车意愿')
  // Unlike 无意向 in the test of version 1, a yes makes the expected time and a number of vehicles
  // compulsory.
  await phone.tick('是否有购车意愿', '是')
  await refused(phone, '拜访结束', '请选择预计购车时间')
  await phone.pick('预计购车时间', '三个月内')
  await phone.pick('意向车型')
  await refused(phone, '拜访结束', '请填写正确的购车数量')
  await phone.fill({ 购车数量: 3 })
  await step(phone, '拜访结束')
  await phone.answer('是否需要前往完善客户信息', answer)
  await phone.expectToast('结束拜访成功')
}

test("a flat visit ends, and leads to the customer's other visits", async ({ phone, backend }) => {
  const ask = backend.as(chen)
  // Without a third argument the version is undefined, which matches only the rows that have none.
  const { id } = await earlierVisit(salesVisitApi, 2)(ask)
  // The locator is resolved anew at each use, so it also serves after the tab has changed. The
  // filter leaves out timeline buttons that are in the page but not in view.
  const rows = phone.page.locator('.timeline button').filter({ visible: true })
  await phone.signIn(chen)
  await phone.openTile('旧版客户')
  await rows.filter({ hasText: '拜访正在进行' }).click()
  await phone.expectPage('/marketing/crm/visit/comm/details')
  // Two pictures go in and one is deleted, so the record must end with one. The single empty
  // object under attachments checks that, since toMatchObject compares the length of arrays.
  await phone.addFromAlbum()
  await phone.addFromAlbum()
  await expect(phone.page.locator('.photo-grid .picture img')).toHaveCount(2)
  await phone.page.locator('.photo-grid').getByRole('button', { name: /删除/ }).last().click()
  await phone.expectToast('删除成功')
  await endFlat(phone, '否')
  expect(await ask(salesVisitApi.getVisitDetails, { id })).toMatchObject({
    status: 3,
    predictBuyTime: '2',
    visitResults: [{ predictBuyCarName: expect.stringContaining('KT6'), buyNum: 3 }],
    attachments: [{}],
  })

  await phone.tab('拜访记录').click()
  await rows.filter({ hasText: '拜访已取消' }).first().click()
  await expect(phone.text('拜访（已取消）')).toBeVisible()
  await expect(phone.text('暂无简要描述活动规模、人数及达成效果')).toBeVisible()
  // Going back has to return to the same tab, or the completed visit's row would not be in view.
  await phone.pressBack()
  await rows.filter({ hasText: '拜访已完成' }).first().click()
  await expect(phone.text('拜访详情（已完成）')).toBeVisible()
})

test('a visit of version 2 at home runs to its end, and leads to the next one', async ({
  phone,
  backend,
}) => {
  const ask = backend.as(chen)
  // The result is an object with just the id, which serves as the page's query here and as the
  // argument of newVisitDetail below.
  const query = await earlierVisit(salesVisitApi, 0, 2)(ask)
  await phone.signIn(chen, '/marketing/crm/visit/detail/detail', query)
  await located(phone, '出发详细地址')
  await step(phone, '出发拜访')
  // This question follows the confirmation that step() has already answered.
  await phone.answer('是否自驾', '自驾')
  await phone.expectToast('出发拜访成功')
  await located(phone, '开始详细地址')
  await addPhoto(phone)
  await phone.tick('需求车辆类型', '重卡需求')
  await step(phone, '开始拜访')
  await phone.expectToast('开始拜访成功')

  await located(phone, '结束详细地址')
  await phone.tick('是否下次拜访', '是')
  // Each entry is a row's label followed by what to choose in it. 计划拜访时间 names nothing, so
  // choose() is called without arguments there.
  for (const [label, ...entries] of [['拜访方式', '线下拜访'], ['计划拜访时间'], ['目的', '试驾邀约']]) {
    await phone.row(label).last().click()
    await phone.choose(...entries)
  }
  await phone.fill({
    下一步具体措施: '安排试驾车',
    未来订单: '客户计划明年上半年更新十台牵引车，已经开始询价。',
  })
  await addPhoto(phone)
  await step(phone, '拜访结束')
  await phone.answer('今日最后一次拜访', '否')
  await phone.expectPage('/marketing/crm/visit/endVisitSuccess')
  const { customerName } = await ask(salesVisitApi.newVisitDetail, query)
  await phone.openTile('拜访列表')
  await phone.tab('未开始').click()
  await expect(phone.card(customerName!)).toContainText('线下拜访')
})

test('a visit of version 2 abroad runs without a question about driving', async ({ phone, backend }) => {
  const { representative } = internationalCast
  const ask = backend.as(representative)
  const query = await earlierVisit(internationalVisitApi, 0, 2)(ask)
  await phone.simulate({ position: { longitude: 100.5, latitude: 13.75 } })
  await phone.signIn(representative, '/gcustomer/visit/detail/detail', query)
  await located(phone, '出发详细地址')
  // This visit has no purpose yet, so it can't set out until one is picked.
  await refused(phone, '出发拜访', '请选择拜访目的')
  await phone.pick('目的', '试驾邀约')
  await step(phone, '出发拜访')
  await phone.expectToast('出发拜访成功')

  await located(phone, '开始详细地址')
  await addPhoto(phone)
  await step(phone, '开始拜访')
  await phone.expectToast('开始拜访成功')

  await located(phone, '结束详细地址')
  await phone.tick('是否下次拜访', '否')
  await addPhoto(phone)
  await phone.fill({ 未来订单: '客户计划明年上半年更新十台牵引车，已经开始询价。' })
  await step(phone, '拜访结束')
  await phone.expectPage('/gcustomer/visit/index')
  const visit = await ask(internationalVisitApi.newVisitDetail, query)
  // selfDrive is 1 although the user was never asked, and the end address follows the position
  // simulated above.
  expect(visit).toMatchObject({ status: 3, selfDrive: 1, endAddress: { provinceName: '泰国' } })
  // Searching the whole record as text finds the word at any depth, in keys as well as values.
  expect(JSON.stringify(visit)).not.toMatch(/timezone/i)
})

test("a flat tenant visit ends on the customer's old page", async ({ phone }) => {
  await phone.signIn(tenantCast.officer)
  await phone.openTile('早期拜访')
  await endFlat(phone, '是')
  await phone.expectPage('/tenantMarketing/client/detail')
  // The old customer page must accept its own data again, so it is submitted without a change.
  await phone.tap('编辑')
  await phone.tap('提交')
  await phone.expectToast('保存成功')
})

test('a completed tenant visit of version 1 with a next visit can be saved again', async ({
  phone,
  backend,
}) => {
  const ask = backend.as(tenantCast.officer)
  const id = demoVisitIds.versionOne
  // The remark has the 50 characters that the page demands, so only the results are left to fill
  // in there. The visit is finished through the API before the page opens.
  await ask(tenantVisitApi.newVisitUpdate, {
    id,
    buyWill: 0,
    visitedRemark: '谈'.repeat(50),
    nextVisit: 1,
    nextVisitType: 1,
    nextVisitTime: `${today} 16:00:00`,
    nextVisitGoalList: [{ goal: '邀约看房' }],
  })
  await ask(tenantVisitApi.newVisitFinish, { id })
  await phone.signIn(tenantCast.officer)
  await phone.openTile('旧版拜访')
  await tellResults(phone)
  await phone.tap('保存')
  await phone.expectToast('编辑成功')
  expect(await ask(tenantVisitApi.newVisitDetail, { id })).toMatchObject({ harvest: '约定了试驾时间' })
})
