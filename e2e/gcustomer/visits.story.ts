/*
 * Plays visits abroad as the representative goes through them: creating, setting out, starting, a
 * midway point, ending, the trip home, and a customer's voice added later. The stories act on the
 * phone, then often read the visit back through `ask` to see what was stored. `aVisit` and
 * `underWay` find a fitting visit in the existing data and return just its id, which serves both
 * as a page's query and as an API parameter. Times are checked in the visit's zone, which has to
 * hold whatever zone the phone or the server is in.
 */
import dayjs from 'dayjs'
import { internationalVisitApi as api } from '@/api/gcustomer/visits'
import { expect, spare, test, today, type Phone } from '@e2e/support'
import { internationalCast } from '@server/gcustomer/cast'
import { aVisit, underWay } from './visits'

const { representative } = internationalCast
const [list, page] = ['/gcustomer/visit/index', '/gcustomer/visit/detail/index'] as const
const bangkok = { longitude: 100.5, latitude: 13.75 }

/**
 * Uses the last button and the last picture within the given area, so a dialog can be told apart
 * from the page behind it. Waiting for the picture means that callers don't go on before it is
 * shown, and they can click what is returned.
 */
async function addPhoto(phone: Phone, within = phone.page.locator('body')) {
  await phone.addPhoto(phone.button('添加照片', within).last())
  const photo = within.locator('.picture img').last()
  await expect(photo).toBeVisible()
  return photo
}

/**
 * Starts on the visit list and leaves the phone on the form of the new visit, with nothing saved
 * yet.
 */
async function pickMaster(phone: Phone, name: string) {
  await phone.tap('添加')
  await phone.choose('线下拜访')
  await phone.expectPage('/gcustomer/client/selectCustomers')
  await phone.search(name)
  await phone.card(name).getByRole('heading').click()
  await phone.page.getByRole('radio', { name: '泰国国区' }).click()
  await phone.tap('确定')
}

/**
 * Needs the page of a visit that has started. It also meets two refusals on the way: ending
 * without a choice about the later voice, and ending without a photo.
 */
async function endWithVoiceLater(phone: Phone) {
  await phone.fill({ 请填写交谈内容: '客户计划明年更新十台牵引车' })
  await phone.tick('是否下次拜访', '否')
  await phone.tap('拜访结束')
  await phone.expectToast('请选择是否补录')
  await phone.tick('先结束行程后补录内容', '是')
  await phone.tap('拜访结束')
  await phone.answer('是否有征求客户同意')
  // The address is filled in from the position after the dialog opens, so the next tap has to wait
  // for it.
  await expect(phone.field('结束详细地址')).not.toHaveValue('')
  await phone.tap('结束')
  await phone.expectToast('请上传照片')
  // Looked for inside the dialog, because the page beneath may have a photo button of its own.
  await addPhoto(phone, phone.dialog('结束拜访时间'))
  await phone.tap('结束')
  await phone.expectPage('/gcustomer/visit/endVisitSuccess')
}

// The phone isn't in the server's zone.
test.use({ timezoneId: 'America/Lima' })
// Tests that need another position, or none, call `simulate` again and replace this one.
test.beforeEach(({ phone }) => phone.simulate({ position: bangkok }))

test('an offline visit abroad runs from the master data to its end', async ({ phone, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  await phone.signIn(representative, list)
  await pickMaster(phone, '林查班海岬港务')
  await phone.pick('拜访日期')
  await phone.tap('保存')
  await phone.expectToast('拜访目的不能为空')
  await phone.pick('目的', '试驾邀约')
  await phone.tap('保存')
  await phone.expectToast('拜访创建成功')

  // Setting out sends this address, so it must have arrived before the tap.
  await expect(phone.field('出发详细地址')).not.toHaveValue('')
  await phone.tap('出发拜访')
  await phone.answer('请确定是否出发拜访')
  await phone.expectToast('出发拜访成功')
  await expect(phone.field('开始详细地址')).not.toHaveValue('')
  await phone.tap('开始拜访')
  await phone.answer('请确定是否开始拜访')
  await expect(phone.button('拜访结束')).toBeVisible()
  await endWithVoiceLater(phone)

  const ask = backend.as(representative)
  const visit = await ask(api.newVisitDetail, await aVisit(ask, { nameOrPhone: '林查班' }))
  // The position is stored as simulated, and the country is worked out from it. Status 3 means the
  // visit has ended, while the list still shows the trip home as going on.
  expect(visit).toMatchObject({ status: 3, departAddress: bangkok, endAddress: { provinceName: '泰国' } })
  await phone.open(list)
  await phone.search('林查班')
  await expect(phone.card('林查班海岬港务')).toContainText('回程中')
})

test("a midway point abroad is timed by the visit's clock", async ({ phone, backend, clock }) => {
  // The expected time is the same moment on another clock: 16:00 at UTC+8 is 08:00 UTC, which is
  // 03:00 at UTC-5.
  await clock.set(`${today} 16:00`)
  await phone.signIn(representative, page, await underWay(backend.as(representative), 4))
  await phone.tap('添加中途打卡点')
  // Only the last digit of the minutes is open, so the step has ten minutes from the set time
  // before the pattern fails.
  await expect(phone.row('打卡时间')).toContainText(/ 03:0\d\s*UTC-5/)
  await expect(phone.field('打卡详细地址')).not.toHaveValue('')
  await phone.fill({ 打卡事由: '查看停车场' })
  const photo = await addPhoto(phone, phone.dialog('打卡事由'))
  await photo.click()
  const address = await phone.page.locator('.van-image-preview img').getAttribute('src')
  // The picture is fetched and read as text, so the time stamped on the photo is checked too, not
  // just the one in the row.
  expect(await (await phone.page.request.get(address!)).text()).toContain(`${today} 03:0`)
  await phone.pressBack()
  await phone.tap('确认打卡')
  await phone.expectToast('添加成功')
  await phone.reload()
  // After the reload the time comes from the stored point, and it must still be in the visit's
  // zone.
  await expect(phone.row('打卡时间')).toContainText(/ 03:0\d\s*UTC-5/)
})

test('a place abroad needs its city, but no position', async ({ phone, backend }) => {
  const ask = backend.as(representative)
  const visit = await aVisit(ask, { status: 1, nameOrPhone: '红河' })
  // This position yields a detailed address but no city, so the visit can't set out yet.
  await phone.simulate({ position: { longitude: -77.04, latitude: -12.05 } })
  await phone.signIn(representative, page, visit)
  await expect(phone.field('出发详细地址')).not.toHaveValue('')
  await phone.tap('出发拜访')
  await phone.expectToast('请填写城市')

  // The reload makes the page ask for the position again, this time in vain, so the place is typed
  // by hand.
  await phone.simulate({ position: 'refused' })
  await phone.reload()
  await phone.pick('国家', '阿根廷')
  await phone.fill({ 城市: '罗萨里奥', 出发详细地址: '港口路1号' })
  await phone.tap('出发拜访')
  await phone.answer('请确定是否出发拜访')
  await phone.expectToast('出发拜访成功')
  // The typed city is stored as `areaName`, and the missing position as an empty string, not as
  // the earlier coordinates.
  expect((await ask(api.newVisitDetail, visit)).departAddress).toMatchObject({
    areaName: '罗萨里奥',
    longitude: '',
  })
})

test('the trip home abroad needs a photo', async ({ phone }) => {
  await phone.signIn(representative, list)
  await phone.tap('回程中')
  await phone.tap('回程结束')
  await expect(phone.field('回程详细地址')).not.toHaveValue('')
  // 09:00 at UTC+7 is 02:00 UTC, or 10:00 at UTC+8. No clock is set here, so this relies on the
  // time at which the run starts.
  await expect(phone.row('回程时间')).toContainText(/09:0.*UTC\+7/)
  await phone.tap('结束')
  await phone.expectToast('请拍现场照片')
  await addPhoto(phone)
  await phone.tap('结束')
  await phone.expectToast('提交成功')
  await phone.expectPage(list)
  // Holds only while the data has a single visit on its way home. A second one would keep its
  // button in the list.
  await expect(phone.button('回程中')).toHaveCount(0)
})

test('a voice for later is added within 48 hours', async ({ phone, backend, clock }) => {
  const ask = backend.as(representative)
  const visit = await underWay(ask)
  await phone.signIn(representative, page, visit)
  await endWithVoiceLater(phone)

  // At most 39 hours after any end on the first day, so still within the 48. The digits in the
  // format aren't dayjs tokens and come out as they stand.
  await clock.set(dayjs(today).add(1, 'day').format('YYYY-MM-DD 15:00'))
  // The page is opened again so that it loads at the new time.
  await phone.signIn(representative, page, visit)
  await phone.fill({ 声音原文: '希望加快交付' })
  await phone.tap('保存')
  await phone.answer('工作评分')
  await phone.expectToast('编辑成功')
  await phone.expectPage(list)
  // `filled` stays 0 for a voice that was put off, even once it has its content. The hotline story
  // below expects 1 for a voice given before the end.
  expect((await ask(api.newVisitDetail, visit)).customerVoiceList).toMatchObject([
    { filled: 0, content: '希望加快交付' },
  ])

  // Anything that ended before 23:59 on the first day is now more than 48 hours old.
  await clock.set(dayjs(today).add(2, 'day').format('YYYY-MM-DD 23:59'))
  await phone.signIn(representative, page, visit)
  await expect(phone.text('希望加快交付')).toBeVisible()
  await expect(phone.button('保存')).toHaveCount(0)
  // The missing button speaks for the page alone, so the server is asked directly and has to
  // refuse as well.
  await expect(backend.as(representative)(api.newVisitUpdate, visit)).rejects.toMatchObject({
    message: /超过可修改时间/,
  })
})

test("a visit from a customer's page is his, whoever was picked before", async ({ phone, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  await phone.signIn(representative, list)
  await pickMaster(phone, '林查班海岬港务')
  await expect(phone.row('客户名称')).toContainText('林查班海岬港务')
  // The form is left unsaved with a customer picked, which is the state that must not reach the
  // next form.
  await phone.pressBack()
  await phone.open('/gcustomer/client/index')
  await phone.search('爪哇星岛运输')
  await phone.button('立即拜访', phone.card('爪哇星岛运输')).click()
  await phone.choose('线下拜访')
  await expect(phone.row('客户名称')).toContainText('爪哇星岛运输')
  await phone.pick('拜访日期')
  await phone.pick('目的', '试驾邀约')
  await phone.tap('保存')
  await phone.expectToast('拜访创建成功')
  const ask = backend.as(representative)
  // Both names are compared, since a leftover from the first choice could survive in just one of
  // them.
  const visit = await ask(api.newVisitDetail, await aVisit(ask, { status: 1, nameOrPhone: '爪哇' }))
  expect(visit).toMatchObject({ customerName: '爪哇星岛运输', mcsName: '爪哇星岛运输' })
})

test("the trip home goes on when its visit can't be read", async ({ phone, backend }) => {
  spare(['away', 'once'], 'the visit is read after all')
  await phone.signIn(representative, list)
  await expect(phone.text('当前工作时区：UTC+7')).toBeVisible()
  // Set only after the list has shown its zone, and for one request, so the failure falls on the
  // read made when the trip home is opened.
  await backend.rule({ path: api.newVisitDetail.path, status: 500, body: {}, times: 1 })
  await phone.tap('回程中')
  await phone.expectToast('网络超时')
  await expect(phone.row('国家')).toContainText('泰国')
  // The start time is missing because it comes with the visit, but the country and the zone are
  // there without it, and the trip can go on.
  await expect(phone.text('回程开始时间')).toHaveCount(0)
  await phone.tap('回程结束')
  await expect(phone.row('回程时间')).toContainText('UTC+7')
})

test('a hotline call ends once its voice is accepted, with its file', async ({ phone, backend }) => {
  const ask = backend.as(representative)
  const visit = await aVisit(ask, { is400: '1' })
  await phone.signIn(representative, list, { search400: '1' })
  await expect(phone.text('当前工作时区：UTC+7')).toBeVisible()
  await phone.card('草原之路货运').click()
  await phone.tick('是否下次拜访', '否')
  await phone.fill({ 今日拜访总结: '续航短' })
  await phone.pick('产品大类', '轻卡')
  await phone.pick('声音类别', '问题类')
  await phone.tick('是否求助', '否')
  await phone.tick('是否有购车意愿', '无意向')
  // The file is made in memory from the first bytes of a PDF. Its name and its kind, `file`, are
  // looked for in the stored voice at the end.
  await phone.addPhoto('上传文件', {
    name: '工况.pdf',
    mimeType: 'application/pdf',
    buffer: Buffer.from('%PDF-1.4'),
  })
  // Runs twice, as the first try is sent back for a description that is too simple and the second
  // is accepted.
  async function endWithVoiceNow() {
    await phone.tick('先结束行程后补录内容', '否')
    await phone.tap('拜访结束')
    await phone.answer('是否有征求客户同意')
  }
  await endWithVoiceNow()
  await phone.answer('描述过于简单', '返回修改')

  const content = '两台轻卡在冬季的山路上续航下降明显，希望派人上门检查。'
  await phone.fill({ 声音原文: content })
  await endWithVoiceNow()
  await phone.answer('客户声音质量合格', '继续')
  await phone.answer('请确定是否结束拜访')
  await phone.expectPage(list)
  expect(await ask(api.newVisitDetail, visit)).toMatchObject({
    status: 3,
    visitedRemark: '续航短',
    customerVoiceList: [{ filled: 1, content, attachments: [{ fileName: '工况.pdf', fileType: 'file' }] }],
  })
})

test('a cold visit abroad gets its customer on the way', async ({ phone, backend }) => {
  const ask = backend.as(representative)
  // The type is picked by the predicate, on the rows that the query returns.
  const visit = await aVisit(ask, { status: 1 }, one => one.visitType === 5)
  // Setting out is done through the API, so the story begins with the visit already on its way.
  await ask(api.newVisitDepart, visit)
  await phone.signIn(representative, page, visit)
  await expect(phone.button('添加中途打卡点')).toBeVisible()
  await expect(phone.field('开始详细地址')).not.toHaveValue('')
  await phone.tap('开始拜访')
  await phone.answer('请确定是否开始拜访')
  await phone.tap('拜访结束')
  // The visit can start without a customer but can't end without one.
  await phone.expectToast('请创建客户')

  await phone.tap('创建客户')
  await phone.choose('企业客户')
  await phone.fill({
    公司名称: 'Mekong Haulage',
    客户名称: 'Anan',
    职务: '总经理',
    电子邮箱: 'anan@example.com',
  })
  for (const label of ['客户来源', '采购数量', '性别', '决策类型']) await phone.pick(label)
  await phone.tab('客户地址').click()
  await phone.pick('国家', '阿根廷')
  await phone.pick('州/省')
  await phone.fill({ 城市: '罗萨里奥', 详细地址: '港口路1号' })
  await phone.tap('保存')
  await phone.expectPage(page)
  // Creating the customer leads back to the same visit, which now has the name without being
  // opened again.
  await expect(phone.text('Mekong Haulage')).toBeVisible()

  // Unlike `endWithVoiceLater`, these steps tick no choice about adding the voice later.
  await phone.fill({ 请填写交谈内容: '初次见面' })
  await phone.tick('是否下次拜访', '否')
  await phone.tap('拜访结束')
  await phone.answer('是否有征求客户同意')
  await expect(phone.field('结束详细地址')).not.toHaveValue('')
  await addPhoto(phone, phone.dialog('结束拜访时间'))
  await phone.tap('结束')
  await phone.expectPage('/gcustomer/visit/endVisitSuccess')
  expect(await ask(api.newVisitDetail, visit)).toMatchObject({ status: 3, customerName: 'Mekong Haulage' })
})
