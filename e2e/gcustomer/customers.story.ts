/*
 * Plays how customers abroad are created, merged, allocated, joined and handed over to other
 * pages, each time as one of the international cast. The user acts on the phone, and the backend
 * is then asked for what was really stored. Where a test needs a certain customer beforehand, it
 * adds one through the same book that the checks read. Customers are looked up by name, so a name
 * has to be distinct enough to come first in the search.
 */
import { confirmConsent, internationalBook as book } from '@/api/gcustomer/crm'
import { salesBook } from '@/api/marketing/crm'
import { cast, expect, spare, test, type Ask, type Phone } from '@e2e/support'
import { internationalCast } from '@server/gcustomer/cast'

const { representative, colleague, otherRegion, manager } = internationalCast
const firstPage = { pageNum: 1, pageSize: 50 }
const found = async (ask: Ask, nameOrPhone: string) =>
  (await ask(book.getCustomerList, { nameOrPhone, ...firstPage })).list
/**
 * Loads the full record of the first hit. Without a hit, reading the id throws, so a customer who
 * may be missing is looked up with `found` instead.
 */
const recordOf = async (ask: Ask, name: string) =>
  ask(book.companyDetail, { id: (await found(ask, name))[0].id })

/** Chooses in a row's long list, after a search for it. */
async function find(phone: Phone, label: string, name: string, nth = 0) {
  // `nth` counts from 0 and tells rows with the same label apart, such as the several '区号' rows of
  // one form.
  await phone.row(label).nth(nth).click()
  await phone.dialog().getByRole('searchbox').fill(name)
  await phone.choose(name)
}

test('an enterprise is created with an e-mail, and asks for the consent until it is given', async ({
  phone,
  backend,
}) => {
  spare('lost', 'the question comes again only with the next load')
  const ask = backend.as(representative)
  const name = 'Siam Delta Haulage'
  await phone.signIn(representative)
  await phone.openTile('客户')
  await phone.tap('新建/获取客户')
  await phone.choose('企业客户')
  await phone.fill({ 公司名称: name, 客户名称: 'Anan', 联系电话: '812345678', 职务: '总经理' })
  await phone.pick('客户来源')
  // The level is not entered by hand: this quantity sets it to '核心'.
  await phone.pick('采购数量', '单次意向50-100台')
  await expect(phone.row('客户级别')).toContainText('核心')
  // Saving too early is part of the test. Each try is turned down with one complaint, first about
  // the address and then about the contact, until nothing is missing.
  await phone.tap('保存')
  await phone.expectToast('请选择客户地址')

  await phone.tab('客户地址').click()
  await phone.fill({ 城市: '林查班', 详细地址: '港口大道9号' })
  await find(phone, '国家', '泰国')
  await find(phone, '州/省', '春武里府')
  // Choosing the province that is already set must not clear it, as the card shows after the save.
  await phone.pick('州/省', '春武里府')
  await phone.tap('保存')
  await phone.expectToast('请输入联系人一电话或邮箱')
  await phone.tab('联系人').click()
  await phone.fill({ 电子邮箱: 'anan.from.the.purchasing.department@example.com' })
  for (const label of ['性别', '决策类型']) await phone.pick(label)
  await phone.tap('保存')

  await expect(phone.card(name)).toContainText('泰国春武里府')
  // The names of the fields are one level off: `province` holds the country, `city` the province,
  // and the city that was typed goes into `areaName`.
  expect(await recordOf(ask, name)).toMatchObject({
    province: 'THA',
    city: '20',
    areaName: '林查班',
    levelName: '核心',
    contactInfos: [{ email: 'anan.from.the.purchasing.department@example.com' }],
  })
  // An enterprise from abroad must not turn up in the customer pool of the other sales book, here
  // searched by the branch head.
  expect(
    (await backend.as(cast.branchHead)(salesBook.getCustomerPoolList, { nameOrPhone: name, ...firstPage }))
      .total,
  ).toBe(0)

  const question = '该客户信息的录入是否有征求客户同意？'
  // A no is stored as 0, and the question comes again when the customer is next opened. A yes is
  // stored as 1, and the opening after the loop must not ask any more.
  for (const answer of ['否', '是']) {
    await phone.card(name).getByRole('heading').click()
    await phone.answer(question, answer)
    await expect.poll(async () => (await recordOf(ask, name)).agreed).toBe(answer === '是' ? 1 : 0)
    await expect(phone.dialog(question)).toBeHidden()
    await phone.pressBack()
  }
  await phone.card(name).getByRole('heading').click()
  // The save button is awaited first, since the question would also be absent from a page that has
  // not loaded yet.
  await expect(phone.button('保存')).toBeVisible()
  await expect(phone.dialog(question)).toBeHidden()
})

test('a person with a known number never saves over the customer who has it', async ({ phone, backend }) => {
  spare('once', 'the save asks again whose number it is')
  const ask = backend.as(representative)
  // This customer owns the number that the form will enter next. His record is kept as it is now,
  // to be compared as a whole at the end.
  const { id } = await ask(book.addCustomer, { customerCate: 3, name: '林海', phone: '13705700001' })
  const before = await ask(book.companyDetail, { id })
  await phone.signIn(representative, '/gcustomer/client/createCustom', {
    customerCate: 3,
    customerCateName: '个人客户',
  })
  await phone.fill({ 客户姓名: '林涛', 手机号: '13705700001', 城市: '曼谷' })
  // Declining to go on with the known customer empties the number, so it cannot be saved by
  // accident.
  await phone.answer('已有该个人客户信息', '取消')
  await expect(phone.field('手机号')).toHaveValue('')
  await phone.fill({ 手机号: '13705700002' })
  await find(phone, '区号', '86 中国', 1)
  await phone.pick('客户来源')
  await find(phone, '国家', '泰国')
  await phone.tap('新增联系人')
  await phone.field('客户名称').last().fill('Anan')
  await phone.field('联系电话').last().fill('812345678')
  await find(phone, '区号', '66 泰国', 2)
  await phone.tap('保存')

  await expect.poll(async () => (await found(ask, '林涛')).length).toBe(1)
  // The person becomes the first contact of his own record, so the one added by hand stands
  // second, with a country code of its own.
  expect(await recordOf(ask, '林涛')).toMatchObject({
    nationName: '86',
    phone: '13705700002',
    contactInfos: [{ name: '林涛', phone: '13705700002' }, { nationName: '66' }],
  })
  expect(await ask(book.companyDetail, { id })).toEqual(before)
})

test('a company is filled in from the registry and the map, and a colleague’s can be opened', async ({
  phone,
  page,
  backend,
}) => {
  const name = '恒远物流有限公司'
  await phone.simulate({ position: { longitude: 100.5, latitude: 13.75 } })
  await phone.signIn(representative, '/gcustomer/client/createCustom', { customerCate: 2 })
  await phone.fill({ 公司名称: name })
  await phone.tap('查工商')
  await expect(phone.text('许文昌')).toBeVisible()
  await phone.tap('回填')
  await phone.tab('客户地址').click()
  await expect(phone.field('详细地址')).toHaveValue('岚川市产业大道100号')
  // The place chosen on the map replaces the address that came from the registry.
  await phone.tap('地图选点')
  await page.getByRole('option', { name: '曼谷物流园' }).click()
  await phone.tap('确定')
  await expect(phone.row('国家')).toContainText('泰国')
  await expect(phone.field('详细地址')).toHaveValue('拉玛四世路12号')
  await find(phone, '州/省', '春武里府')

  // The other region's customer is added only now. The first time the registry's data were taken
  // over there was none to find, and this time the same step must report one.
  await backend.as(otherRegion)(book.addCustomer, { customerCate: 2, name })
  await phone.tap('查工商')
  await expect(phone.text('许文昌')).toBeVisible()
  await phone.tap('回填')
  await phone.answer('已有该企业客户信息', '获取客户权限')
  await phone.expectPage('/gcustomer/client/customDetail')
  // The page that opens shows the customer that already exists, still with the person responsible
  // for it.
  await expect(phone.row('责任人')).toContainText('马赛')
})

test('a company that has no address gets one, which then stays', async ({ phone, backend }) => {
  spare('once', 'the user would have to try two things again')
  const ask = backend.as(representative)
  const { contactInfos } = await recordOf(ask, '湄南金象物流')
  const name = '安第斯矿运'
  // The form would refuse an enterprise without an address, so it is made through the backend. The
  // consent is given there as well, or its question would cover the page that opens next.
  const { id } = await ask(book.addCustomer, {
    customerCate: 2,
    name,
    source: 1,
    contactInfos: contactInfos!.filter(one => !one.phone),
  })
  await ask(confirmConsent, { id })
  await phone.signIn(representative, '/gcustomer/client/customDetail', { customId: id, customerCate: 2 })
  await phone.tab('客户地址').click()
  await find(phone, '国家', '泰国')
  await phone.fill({ 详细地址: '港口大道9号' })
  await phone.tap('保存')
  await phone.expectToast('客户信息保存成功')
  // Once an address is saved, the page no longer offers to choose another on the map.
  await expect(phone.button('地图选点')).toBeHidden()
  expect(await recordOf(ask, name)).toMatchObject({ provinceName: '泰国', address: '港口大道9号' })
})

test('an enterprise takes in the agent whose contact it has', async ({ phone, backend, clock }) => {
  spare('once', 'the user would have to try two things again')
  const ask = backend.as(representative)
  const [enterprise, agent] = await Promise.all(
    ['爪哇星岛运输', '暹湾卡车代理'].map(name => recordOf(ask, name)),
  )
  await phone.signIn(representative, '/gcustomer/client/customDetail', {
    customId: enterprise.id,
    customerCate: 2,
  })
  // The number of the agent's first contact, entered for the enterprise, is what makes the save
  // offer a merge.
  await phone.field('联系电话').first().fill(agent.contactInfos![0].phone)
  await phone.tab('痛点堵点').click()
  await phone.tap('添加痛点堵点')
  await phone.pick('痛点堵点分类')
  await phone.fill({ 详细说明: '配件到港太慢', 解决方案: '在当地设前置仓' })
  // The merge button is disabled while it counts down, as in '合并(5S)'. The glimpse has to start
  // together with the tap, or this short state could be over before anyone looks.
  await Promise.all([phone.glimpse('button:disabled', /^合并\(\dS\)$/), phone.tap('保存')])
  await expect(phone.dialog()).toContainText(agent.contactInfos![1].email!)
  await clock.pass(5000)
  await phone.tap('合并')
  // A second try after a lost answer finds nothing left to merge.
  await phone.expectToast(/^客户(合并|信息)保存成功$/)

  // After the merge the agent is no longer found. The enterprise keeps its kind and has the
  // contacts in one list, and the trouble entered before the merge is saved with it.
  expect(await found(ask, agent.name)).toEqual([])
  expect(await recordOf(ask, enterprise.name)).toMatchObject({
    customerCate: '2',
    customerBlockList: [{ blockDesc: '配件到港太慢' }],
    contactInfos: [{ name: 'Budi Santoso' }, { name: 'Agus' }, { name: 'Anan' }],
  })
})

test('a manager allocates two enterprises and an agent, who change hands once that is approved', async ({
  phone,
  backend,
}) => {
  spare('restart', 'what is ticked in a list is ticked again')
  const names = ['七河重卡代理', '北部湾集运', '巽他海峡车队']
  await phone.signIn(manager, '/gcustomer/client/index')
  await phone.tab('区域客户池').click()
  // The filter leaves customers without an owner, which is why the dialog counts all three chosen
  // ones as such: two enterprises and one agent.
  await phone.tap('客户状态')
  await phone.choose('无主客户')
  await phone.tap('分配客户')
  for (const name of names) await phone.card(name).getByRole('heading').click()
  await phone.tap('分配')
  await expect(phone.dialog()).toContainText(
    '你当前选中了3个客户，(，企业2，代理商1)，其中无主客户3个，请选择你需要分配客户的大客户经理',
  )
  // No manager is chosen yet, so the first try must be refused and leave the dialog open for the
  // choice.
  await phone.answer('客户分配', '分配')
  await phone.expectToast('请选择客户经理')
  await phone.dialog().getByRole('option', { name: representative.name }).click()
  await phone.answer('客户分配', '分配')
  await phone.expectToast('操作成功')

  await phone.openTile('审批记录')
  await phone.card('分配客户数：3').click()
  await expect(phone.card(names[0])).toContainText(`分配至：${representative.name}`)
  // The allocation takes effect only with this approval. After it the representative must find
  // each of the three customers.
  await backend.decide(`分配给${representative.name}`)
  for (const name of names) expect(await found(backend.as(representative), name)).toHaveLength(1)
})

test('an assistant joins from the pool at once', async ({ phone, backend }) => {
  await phone.signIn(colleague, '/gcustomer/client/index')
  await phone.tab('区域客户池').click()
  await phone.button('获取权限', phone.card('林查班海岬港务')).click()
  await phone.tap(/^成为协作人/)
  await expect(phone.dialog('已成为协作人')).toBeVisible()
  // Nobody has to approve this, unlike an allocation, so the colleague finds the customer right
  // away.
  expect(await found(backend.as(colleague), '林查班海岬港务')).toHaveLength(1)
})

test('the master data hand over only a whole customer that a row shows', async ({ phone, page }) => {
  spare(['restart', 'once'], 'what is ticked in a list is ticked again')
  // A choice takes two clicks: the heading of the card, then one of the customer's organisations.
  const choose = async (name: string, organisation: string) => {
    await phone.card(name).getByRole('heading').click()
    await page.getByRole('radio', { name: organisation }).click()
  }
  await phone.signIn(representative)
  await phone.open('/gcustomer/client/selectCustomers')
  await phone.search('')
  await phone.expectToast('请输入客户名称')
  await phone.search('物流')
  await choose('东岸冷链物流', '泰国国区')
  // The choice has to outlast a look at another page, as the button still acts on it afterwards.
  // Pulling down to refresh then drops it, and the button goes with it.
  await phone.open('/office/myTodo/index')
  await phone.pressBack()
  await phone.tap('确定')
  await phone.expectToast('客户信息不完整，请选择完整的客户')
  await phone.pullDown()
  await expect(phone.button('确定')).toBeHidden()

  await choose('湄南金象物流', '全球大客户部')
  await phone.tap('确定')
  await phone.expectPage('/pages/index')
  // The chosen customer is handed over in the phone's store, with 'KA' as the code of the
  // organisation that was picked.
  expect(await phone.stored('customerInfo')).toMatchObject({ mcs_name: '湄南金象物流', mcs_regioncode: 'KA' })
})

test('a contact with only an e-mail is added on the way to a visit, and handed back', async ({
  phone,
  backend,
}) => {
  const ask = backend.as(representative)
  const { id: customerId, name } = await recordOf(ask, '湄南金象物流')
  await phone.signIn(representative)
  await phone.open('/gcustomer/visit/detail/addContact', { customerId, customerCate: 2, isOwner: -1 })
  await phone.fill({ 客户名称: 'Malee', 职务: '财务总监' })
  await phone.tap('新增')
  await phone.expectToast('请输入联系人电话或邮箱')
  await phone.fill({ 电子邮箱: 'malee@example.com' })
  for (const label of ['性别', '决策类型']) await phone.pick(label)
  await phone.tap('新增')
  await phone.expectToast('新增联系人成功')

  // The customer had two contacts before, so the new one is the third.
  const added = (await recordOf(ask, name)).contactInfos![2]
  expect(added).toMatchObject({ name: 'Malee', email: 'malee@example.com' })
  const handed = await phone.stored('queryContactSuccess')
  // The ids are compared as strings, so it does not matter if one of them is stored as a number.
  expect([handed.name, String(handed.id)]).toEqual(['Malee', String(added.id)])
})
