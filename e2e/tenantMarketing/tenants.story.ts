/*
 * Stories about winning tenants: receptions, cold visits, customers, and visits with their demands
 * and photos. The helpers at the top and before the visit stories hold the steps that recur, and
 * many steps first try a save with something left out, to see the refusal before going on. An
 * officer and a colleague take turns, as customers belong to one person and pass to another only
 * by a decision. Records are prepared and checked through the backend where the screen would be a
 * detour or would not show them.
 */
import { queryMonthlyStatistics, tenantBook, tenantVisitApi } from '@/api/tenantMarketing/crm'
import { expect, spare, test, today, type Ask, type Phone } from '@e2e/support'
import { tenantCast } from '@server/tenantMarketing/cast'
import { customerNamed, visitUnderWay } from './tenants'

const { officer, colleague } = tenantCast
const customers = '/tenantMarketing/client/index'

/**
 * Looks up the id by name and then loads the full record. It throws if this person can't find such
 * a customer.
 */
const recordOf = async (ask: Ask, name: string) =>
  ask(tenantBook.companyDetail, { id: (await customerNamed(ask, name)).id })

async function tapAndSee(phone: Phone, button: string, text: string) {
  await phone.tap(button)
  await phone.expectToast(text)
}

/**
 * Uses the last button, and waits until a picture is visible within the same part of the page, so
 * that the next tap doesn't come before the photo. A dialog is passed as within when the page
 * below could have photos of its own.
 */
async function addPhoto(phone: Phone, within = phone.page.locator('body')) {
  await phone.addPhoto(phone.button('添加照片', within).last())
  await expect(within.locator('.picture img').filter({ visible: true }).last()).toBeVisible()
}

/**
 * Typing the name isn't enough, an entry of the directory has to be chosen. The credit code shows
 * that the company's data has arrived, and only then is it confirmed.
 */
async function chooseCompany(phone: Phone, name: string) {
  await phone.fill({ 请输入公司名称查找: name })
  await phone.page.getByRole('option', { name }).click()
  await expect(phone.text('统一社会信用代码')).toBeVisible()
  await phone.tap('确定')
}

// Set before every story, as pages turn the position into an address, and some steps wait for that
// address to be filled in.
test.beforeEach(({ phone }) => phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } }))

test('a reception is ended, becomes a customer, and counts on the home page', async ({ phone, backend }) => {
  const ask = backend.as(colleague)
  await phone.signIn(colleague)
  await phone.openTile('接待列表')
  await phone.tap('添加接待')
  await phone.choose('首次接待')
  await expect(phone.row('客户类型')).toContainText('个人客户')
  await phone.fill({ 请输入客户名称: '恒远物流', 详细地址: '江陵路1号', 意向面积: 800 })
  await phone.pick('省市区')
  await phone.pick('接待类别', '中介推荐')
  await phone.pick('需求业态', '办公')
  await tapAndSee(phone, '保存', '操作成功')
  // Tapped again although the save has succeeded; the count of 1 below shows that no second
  // reception comes of it.
  await phone.tap('保存')

  await expect(phone.card('恒远物流')).toHaveCount(1)
  await phone.card('恒远物流').click()
  // The phone number may be left out when a reception is saved, but not when it is ended.
  await tapAndSee(phone, '接待结束', '客户电话不能为空')
  await phone.fill({ 客户电话: '13705711111', 接待总结: '看了三号楼' })
  await phone.tap('接待结束')
  await phone.answer('确定要结束本次接待吗？')
  await expect(phone.card('恒远物流')).toContainText('已完成')

  await phone.tap('转客户')
  await phone.choose('场景客户')
  await expect(phone.page.getByRole('option', { name: '恒远物流有限公司' })).toBeVisible()
  // The name is carried over from the reception and finds matches, but it doesn't count until one
  // of them is chosen.
  await tapAndSee(phone, '保存', '请在公司列表中选择公司名称')
  await chooseCompany(phone, '恒远物流有限公司')
  await expect(phone.row('客户分类')).toContainText('P类')
  await phone.pick('公司属性', '其他')
  await phone.pick('公司规模', '1000万以下')
  await tapAndSee(phone, '保存', '请选择行业分类')
  await phone.pick('行业分类', '物流仓储')
  await phone.fill({ 请输入姓名: '钱卫东', 请输入职务: '总经理' })
  await phone.pick('性别', '男')
  await phone.pick('决策类型', '决策者')
  await phone.tap('保存')

  await expect(phone.card('恒远物流')).toBeVisible()
  await expect(phone.button('转客户')).toBeHidden()
  // What the reception handed to the form must be cleared after the save, or it could turn up in
  // the next customer's form.
  expect(await phone.stored('transfer-data')).toBeFalsy()
  // None of these was entered in the customer's form: source, phone and demand come from the
  // reception. The area was typed as the number 800 and is the text '800' here.
  expect(await recordOf(ask, '恒远物流')).toMatchObject({
    sourceName: '中介推荐',
    contactInfos: [{ phone: '13705711111' }],
    customerDemandZsyDTO: { demandCurrentUse: '3', demandArea: '800' },
  })
  // The first seven characters are the month: '2027-01-20' would give '2027-01'.
  const { data } = await ask(queryMonthlyStatistics, { yearMonth: today.slice(0, 7), creator: '' })
  expect(data).toMatchObject({ customerNum: 1, receptionNum: 1 })
  await phone.relaunch('/pages/index')
  await expect(phone.page.locator('section', { hasText: '月度统计' }).last()).toContainText(
    /1\s*新增客户.*1\s*接待/,
  )
})

test('a cold visit needs its place and a photo, and is read-only once ended', async ({ phone }) => {
  await phone.signIn(colleague)
  await phone.openTile('陌拜列表')
  await phone.tap('添加陌拜')
  await phone.fill({ 客户名称: '路边五金厂', 客户电话: '0571-88881234', 陌拜总结: '明年扩产' })
  await phone.tap('定位')
  await expect(phone.row('省市区')).toContainText('杭州市')
  // The place is found by now, so the photo is the one thing still lacking.
  await tapAndSee(phone, '保存', '请拍现场照片')
  await addPhoto(phone)
  await tapAndSee(phone, '保存', '操作成功')

  await phone.card('路边五金厂').click()
  await phone.tap('陌拜结束')
  await phone.answer('确定要结束本次陌拜吗？')
  await phone.tab('已完成').click()
  await phone.card('路边五金厂').click()
  await expect(phone.text('陌拜详情')).toBeVisible()
  await expect(phone.text('明年扩产')).toBeVisible()
  // Checked after the two texts above, because toBeHidden also passes on a page that hasn't
  // loaded. An ended visit has neither a field to edit nor a button to save.
  await expect(phone.field('客户名称').or(phone.button('保存'))).toBeHidden()
})

test('a cold visit becomes a fleet once, and the fleet a person', async ({ phone, backend }) => {
  spare('once', 'its sheet opens again for another try')
  await phone.signIn(officer, '/tenantMarketing/cold-visit/cold-visit-list/index')
  await phone.button('转客户', phone.card('湖州众联物流')).click()
  await phone.choose('车队客户')
  await phone.page.getByRole('option', { name: '湖州众联物流有限公司' }).click()
  await expect(phone.text('统一社会信用代码')).toBeVisible()
  await phone.tap('确定')
  await phone.pick('行业分类', '物流仓储')
  await phone.pick('客户来源', '陌拜开发')
  await phone.fill({ 请输入姓名: '钱卫东' })
  await phone.tap('保存')
  await phone.expectPage('/tenantMarketing/cold-visit/cold-visit-list/index')
  // The visit stays in the list but can't be turned into a customer a second time.
  await expect(phone.card('湖州众联物流')).not.toContainText('转客户')

  const ask = backend.as(officer)
  const fleet = await recordOf(ask, '湖州众联')
  // Area and demand were not typed in the form, so they have to come from the cold visit.
  expect(fleet).toMatchObject({ areaName: '滨江区', customerDemandZsyDTO: { demandArea: '650' } })
  await phone.open('/tenantMarketing/client/customDetail', { customId: fleet.id, customerCate: 2 })
  await phone.pick('客户类型', '个人客户')
  await tapAndSee(phone, '保存', '请输入客户姓名')
  await phone.fill({ 客户姓名: '钱卫东', 请输入手机号: '13705711111' })
  await tapAndSee(phone, '保存', '客户信息保存成功')
  // The id is the fleet's: the record itself changes its category from 2 to 3, and keeps its area,
  // instead of a new customer being created.
  expect(await recordOf(ask, '钱卫东')).toMatchObject({ id: fleet.id, customerCate: '3', areaName: '滨江区' })
})

test('who comes again is chosen from the customers, and is known when he is to become one', async ({
  phone,
}) => {
  spare('once', 'the user would choose the customer again')
  await phone.signIn(officer, '/tenantMarketing/reception/reception-list/index')
  await phone.tap('添加接待')
  await phone.choose('再次接待')
  await phone.fill({ 请选择客户名称: '葛春' })
  await phone.page.getByRole('option', { name: '葛春燕' }).click()
  // Not typed here: choosing the customer brings the demand on record into the reception.
  await expect(phone.field('意向面积')).toHaveValue('3200')
  await phone.pick('接待类别', '自然到访')
  await tapAndSee(phone, '保存', '操作成功')

  await phone.button('转客户', phone.card('葛春燕')).click()
  await phone.choose('个人客户')
  // The reception knows its customer, so the conversion has to find him instead of creating him
  // twice.
  await expect(phone.dialog('已有该个人客户信息')).toContainText('该客户由您负责')
})

test('the level follows the demand, and a save keeps the other fields', async ({ phone, backend }) => {
  const ask = backend.as(officer)
  const { id: customId } = await customerNamed(ask, '嘉兴瑞丰')
  await phone.signIn(officer, '/tenantMarketing/client/customDetail', { customId, customerCate: 1 })
  await phone.tab('产业招商需求').click()
  await phone.pick('需求业态', '厂房')
  await phone.fill({ 意向面积: 2500 })
  // The same 2500 gives level three for 厂房 and level one for 办公, so the level has to be worked out
  // again when only the kind of space changes.
  await expect(phone.row('客户级别')).toContainText('三级')
  await phone.pick('需求业态', '办公')
  await expect(phone.row('客户级别')).toContainText('一级')
  await tapAndSee(phone, '保存', '客户信息保存成功')
  // Only the level follows from what was entered. The other three are not touched in this story
  // and would be lost if the save sent just the fields of the open tab.
  expect(await recordOf(ask, '嘉兴瑞丰')).toMatchObject({
    level: 1,
    orgSale: 4,
    cusProperty: '17',
    industriesClass: '3',
  })
})

test("a known phone number leads to the colleague's customer", async ({ phone, backend }) => {
  spare('once', 'the user would hear of it with the save')
  // The number is read as the officer, whose customer this is, and then typed by the colleague,
  // who has to be led to that customer.
  const known = await customerNamed(backend.as(officer), '葛春燕')
  await phone.signIn(colleague, '/tenantMarketing/client/createCustom', { customerCate: 2 })
  await phone.fill({ 请输入联系电话: known.phone!, 请输入姓名: '葛女士' })
  await phone.answer('已有该个人客户信息')
  await phone.expectPage('/tenantMarketing/client/customDetail')
  await expect(phone.page.getByRole('heading', { name: '葛春燕' })).toBeVisible()
})

test('an application for a pool customer says why, and passes', async ({ phone, backend }) => {
  const name = '舟山宏泰建材有限公司'
  await phone.signIn(officer, customers)
  await phone.tab('区域客户池').click()
  await phone.search('苏州鑫驰')
  await phone.button('获取权限', phone.card('苏州鑫驰')).click()
  await phone.tap(/^申请成为协助人/)
  // The officer already assists this customer, so the application is refused before a reason is
  // asked for.
  await phone.expectToast('您已是当前客户协助人，无需申请')
  // Closes the sheet, which would otherwise lie over the search.
  await phone.pressBack()
  await phone.search(name)
  await phone.button('获取权限', phone.card(name)).click()
  await phone.tap(/^申请成为主责人/)
  await phone.fill({ 请输入申请原因: '客户约我看房' })
  await phone.tap('确定')
  await phone.tap('知道啦')

  await phone.openTile('审批记录')
  await expect(phone.card(name)).toContainText('审批中')
  await phone.card(name).click()
  await expect(phone.text('申请原因：客户约我看房')).toBeVisible()
  // Decides the application from outside the phone. The list is opened again afterwards, since it
  // was loaded while the application was pending.
  await backend.decide(name)
  await phone.openTile('审批记录')
  await expect(phone.card(name)).toContainText('已通过')
  await phone.openTile('招商客户')
  await phone.search(name)
  await expect(phone.card(name)).toBeVisible()
})

test('a company is renamed to one of the directory, also on its visits', async ({ phone }) => {
  spare('restart', 'the dialog that waits below is opened again')
  await phone.signIn(officer)
  await phone.openTile('招商客户')
  await phone.search('台州顺捷')
  await phone.button('修改客户名称', phone.card('台州顺捷')).click()
  await chooseCompany(phone, '温州安途港务有限公司')
  // The name belongs to a customer of someone else, so the company is valid but can't be taken
  // twice.
  await tapAndSee(phone, '确定', '已有同名客户，责任人是陆晓雯')
  await phone.button('清除', phone.dialog('修改客户名称')).tap()
  await phone.fill({ 请输入公司名称查找: '恒远冷链' })
  // A part of a name without a choice from the list is refused, even after a company had been
  // chosen and cleared.
  await tapAndSee(phone, '确定', '请在公司列表中选择公司名称')
  await chooseCompany(phone, '恒远冷链运输有限公司')
  await phone.answer('原名称')
  await phone.expectToast('操作成功')
  await phone.openTile('拜访列表')
  await phone.tab('未开始').click()
  // The planned visit was made under the old name and has to show the new one.
  await expect(phone.card('恒远冷链运输有限公司')).toBeVisible()
})

/**
 * Fills in the summary and closes the visit. The address has to be there before 结束 is tapped, as
 * it is filled in by itself. The answer about the day's last visit decides whether a trip home
 * follows.
 */
async function confirmEnd(phone: Phone, isLast: '是' | '否') {
  await phone.fill({ 今日拜访总结: '客户想要一层厂房' })
  await phone.tap('拜访结束')
  await expect(phone.field('结束详细地址')).not.toHaveValue('')
  await tapAndSee(phone, '结束', '请上传照片')
  await addPhoto(phone, phone.dialog('结束拜访时间'))
  await phone.tap('结束')
  await phone.answer('今日最后一次拜访', isLast)
}

/** Ends a visit, and answers its questions in their order. */
async function endVisit(phone: Phone, isLast: '是' | '否') {
  // Each tap on 拜访结束 comes one answer too early, so the messages also prove the order in which the
  // answers are asked for.
  await tapAndSee(phone, '拜访结束', '请选择是否达成目的')
  await phone.tick('是否达成目的', '是')
  await tapAndSee(phone, '拜访结束', '请选择是否下次拜访')
  await phone.tick('是否下次拜访', '否')
  await tapAndSee(phone, '拜访结束', '请选择需求生态')
  for (const label of ['需求业态', '意向项目', '价格单位', '意向类型', '意向程度']) await phone.pick(label)
  // A price of 0 counts as filled in: the next message asks for the summary, not for the price.
  await phone.fill({ 意向面积: 1200, 意向价格: 0 })
  await tapAndSee(phone, '拜访结束', '请填写今日拜访总结')
  await confirmEnd(phone, isLast)
}

/**
 * Stops after the confirmation, because the outcome differs: an open visit blocks the transfer,
 * and without one it is sent off.
 */
async function transfer(phone: Phone) {
  await phone.tap('转让')
  await phone.choose(colleague.name)
  await phone.fill({ 请输入转让原因: '调整分工' })
  await phone.answer(`转让给${colleague.name}`)
}

test('a visit hands its demand to the customer, who can be transferred only then', async ({
  phone,
  backend,
}) => {
  const ask = backend.as(officer)
  const { id, customerName } = await visitUnderWay(ask)
  const { id: customId } = await customerNamed(ask, customerName)
  await phone.signIn(officer, '/tenantMarketing/client/customDetail', { customId })
  await transfer(phone)
  // The refusal offers the way to the visits, where the one under way is then ended.
  await phone.answer('此客户有未开始/进行中的拜访', '查看拜访')
  await phone.search(customerName)
  await phone.card(customerName).click()

  await endVisit(phone, '否')
  await phone.tap('去完善客户信息')
  await phone.tab('产业招商需求').click()
  // The area entered with the visit has to be on the customer, though nobody typed it there.
  await expect(phone.field('意向面积')).toHaveValue('1200')
  expect((await ask(tenantVisitApi.newVisitDetail, { id })).status).toBe(3)

  await transfer(phone)
  await phone.expectToast('转让成功')
  // The transfer is only applied for at this point. The colleague must not find the customer until
  // it has been decided.
  expect(await customerNamed(backend.as(colleague), customerName)).toBeUndefined()
  await backend.decide(customerName)
  expect((await customerNamed(backend.as(colleague), customerName)).chargePerson).toBe(colleague.name)
})

test("work at a customer's starts without a departure, and counts in the month", async ({
  phone,
  backend,
}) => {
  const ask = backend.as(colleague)
  // No departure is made for this visit, neither here nor on the phone; its page has to offer 开始拜访
  // directly.
  const id = await ask(tenantVisitApi.newAddVisit, {
    visitType: 3,
    version: 3,
    customerId: (await customerNamed(ask, '温州安途港务有限公司')).id,
    intervieweeName: '钱卫东',
    address: { actTime: `${today} 11:00:00`, address: '江陵路88号' },
    goalList: [{ goal: '合同签订' }],
  })
  await phone.signIn(colleague, '/tenantMarketing/visit/detail/index', { id })
  // The address is filled in by itself from the position, and the visit is started only after it
  // is there.
  await expect(phone.field('开始详细地址')).not.toHaveValue('')
  await addPhoto(phone)
  await phone.tap('开始拜访')
  await phone.answer('请确定是否开始拜访')
  await phone.tick('是否达成目的', '是')
  await phone.tick('是否下次拜访', '否')
  await confirmEnd(phone, '否')
  await phone.tap('返回拜访详情')
  await expect(phone.text('拜访详情（已完成）')).toBeVisible()
  const { data } = await ask(queryMonthlyStatistics, { yearMonth: today.slice(0, 7), creator: '' })
  // Counts as one visit although it had no departure.
  expect(data).toMatchObject({ visitNum: 1 })
})

test("the trip home after the day's last visit needs a photo", async ({ phone, backend }) => {
  const { id } = await visitUnderWay(backend.as(officer))
  await phone.signIn(officer, '/tenantMarketing/visit/detail/index', { id })
  // Answering that this was the day's last visit brings up the trip home.
  await endVisit(phone, '是')
  await phone.tap('回程结束')
  await phone.tick('是否为前往', '否')
  await expect(phone.field('回程详细地址')).not.toHaveValue('')
  // The address is there by now, so this message can only be about the photo.
  await tapAndSee(phone, '结束', '请拍现场照片')
  await addPhoto(phone)
  await tapAndSee(phone, '结束', '提交成功')
})

test('a planned visit departs without an address, and starts with a photo', async ({ phone }) => {
  await phone.signIn(officer, '/tenantMarketing/visit/index')
  await phone.tab('未开始').click()
  await phone.card('台州顺捷').click()
  await phone.tap('出发拜访')
  await phone.answer('请确定是否出发拜访')
  await phone.answer('是否自驾', '自驾')
  await expect(phone.field('开始详细地址')).not.toHaveValue('')
  await addPhoto(phone)
  await phone.tap('开始拜访')
  await phone.answer('请确定是否开始拜访')
  // The demand is not typed here; it has to be filled in when the visit starts.
  await expect(phone.field('意向面积')).toHaveValue('3200')
})

test('a typed goal outlives another choice, and no visit starts without a goal', async ({
  phone,
  backend,
}) => {
  const ask = backend.as(colleague)
  // The goal is a text of its own, made through the backend, so that the page meets it as one that
  // was saved before.
  const id = await ask(tenantVisitApi.newAddVisit, {
    visitType: 1,
    version: 3,
    customerId: (await customerNamed(ask, '温州安途港务有限公司')).id,
    address: { actTime: `${today} 11:00:00`, address: '江陵路88号' },
    goalList: [{ goal: '测量层高' }],
  })
  await ask(tenantVisitApi.newVisitDepart, { id })
  await phone.signIn(colleague, '/tenantMarketing/visit/detail/index', { id })

  await phone.pick('目的', '邀约看房')
  // Choosing from the list adds to the typed goal instead of replacing it.
  await expect(phone.text('测量层高,邀约看房')).toBeVisible()
  await phone.row('目的').click()
  await phone.dialog().getByText('其他').click() // not the row's middle, where its text box is
  // A second choice of the same entry takes it out. With 其他 off as well, no goal is left and the
  // start has to be refused.
  await phone.choose('邀约看房')
  await tapAndSee(phone, '开始拜访', '请选择拜访目的')
})

test('a first visit keeps the demand that was noted before its customer was created', async ({
  phone,
  backend,
}) => {
  const ask = backend.as(colleague)
  const address = { actTime: `${today} 11:00:00` }
  // Made without a customerId: the customer is created from the visit further down.
  const id = await ask(tenantVisitApi.newAddVisit, {
    visitType: 5,
    version: 3,
    address,
    goalList: [{ goal: '初次建立联系' }],
  })
  await ask(tenantVisitApi.newVisitDepart, { id })
  await ask(tenantVisitApi.newVisitStart, { id })
  await phone.signIn(colleague, '/tenantMarketing/visit/detail/index', { id })
  // Entered but not saved, so it has to outlast the way to the customer's form and back.
  await phone.fill({ 意向面积: 450 })
  await phone.tap('创建客户')
  await phone.choose('政府客户')
  await phone.fill({
    政府名称: '西湖区商务局',
    请输入联系人: '汤敏',
    请输入详细地址: '文三路1号',
    请输入姓名: '汤敏',
  })
  await phone.fill({ 请输入手机号: '13705722222', 请输入联系电话: '13705722222' })
  await phone.pick('省市区')
  await phone.tap('保存')
  await expect(phone.button('删除客户')).toBeVisible()
  // The form for the new customer asked for no area here, so 450 can only be the visit's own note.
  await expect(phone.field('意向面积')).toHaveValue('450')

  await phone.tap('删除客户')
  await phone.answer('是否需要删除此客户重新创建？', '是')
  // Deleting the customer takes the demand with it, and the next one starts with an empty field.
  await expect(phone.field('意向面积')).toHaveValue('')
})
