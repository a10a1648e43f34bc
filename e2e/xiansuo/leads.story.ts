/*
 * Tests what a salesperson may do with a lead: visit it, report it, close it or turn it into a
 * customer. Each test drives the phone's pages and uses `seller`, or a similar direct query, to
 * find a lead to start from or to check what was stored. The refusals are tested along the way,
 * each by its message, before the valid input follows.
 */
import { clueNewDetail, clueNewList } from '@/api/marketing/regionalLeadPool'
import { salesVisitApi } from '@/api/marketing/visits'
import { chooseCompany } from '@e2e/client/steps'
import { cast, expect, spare, test } from '@e2e/support'

const root = '/marketing/crm/xiansuo'
const firstPage = { pageNum: 1, pageSize: 20 }

test('a picked lead gets one visit, and no half-masked phone', async ({ phone, backend }) => {
  spare('once', 'leaves a page before its load is tried again')
  spare('restart', 'what is ticked in a list is ticked again')
  const seller = backend.as(cast.salesperson)
  const [lead] = (await seller(clueNewList, { clueStatus: 10, ...firstPage })).list
  await phone.signIn(cast.salesperson, `${root}/createVisit`)
  await phone.row('线索').click()
  // Confirming with nothing chosen must be refused and leave the list open, so that the card can
  // still be tapped.
  await phone.tap('确定')
  await phone.expectToast('请先选择线索')
  await phone.card(lead.clueNum).click()
  await phone.tap('确定')
  await phone.expectPage(`${root}/createVisit`)
  await phone.pick('拜访日期')
  // A partly masked number is refused when saving, while a landline number with its area code and
  // hyphen passes.
  await phone.fill({ 拜访内容: '了解用车计划', 手机号: '136****000' })
  await phone.tap('保存')
  await phone.expectToast('请输入手机号')
  await phone.fill({ 手机号: '0571-12345678' })
  await phone.tap('保存')
  await phone.expectPage(`${root}/visitDetails`)
  // Goes back to the form that was already saved and saves it again. The page moves on as before,
  // but the query below must find a single visit.
  await phone.pressBack()
  await phone.expectPage(`${root}/createVisit`)
  await phone.tap('保存')
  await phone.expectPage(`${root}/visitDetails`)
  const { data } = await seller(salesVisitApi.visitList, { nameOrPhone: lead.clueName, ...firstPage })
  expect(data.list.filter(one => one.visitType === 6)).toHaveLength(1)
})

test('a lead is reported, visited and closed', async ({ phone, backend }) => {
  const seller = backend.as(cast.salesperson)
  await phone.signIn(cast.salesperson, `${root}/add`)
  // Takes the phone number of an existing lead, so that the first submission is refused as a
  // duplicate. Changing the number alone lets it pass.
  await phone.fill({
    联系人姓名: '高志远',
    联系方式: (await seller(clueNewList, firstPage)).list[0].cluePhone,
  })
  await phone.pick('所在地区', '浙江省', '杭州市')
  await phone.tap('确认提交')
  await phone.expectToast('当前手机号已生成线索，请勿重复提交')
  await phone.fill({ 联系方式: '13911110001' })
  await phone.tap('确认提交')
  await phone.expectToast('线索提报成功')

  await phone.page.goto(`/#${root}/list`)
  await phone.card('高志远').click()
  await phone.tap('关闭线索')
  // A lead can be closed only after a call or a finished visit, hence the refusal here and the
  // visit that follows.
  await phone.answer('请先通过【呼叫】联系客户或完成了线索拜访以后才可关闭线索', '我知道了')
  await phone.tap('线索拜访')
  await phone.pick('拜访日期')
  await phone.fill({ 拜访内容: '了解用车计划' })
  await phone.tap('保存')
  await phone.tap('拜访结束')
  await phone.answer('请确定是否拜访结束')
  await phone.expectToast('拜访结束成功')
  await expect(phone.text('完成线索拜访')).toBeVisible()

  await phone.tap('关闭线索')
  await phone.row('关闭原因').click()
  // Two taps, first the reason and then its detail. The log checked below names just the detail,
  // followed by the typed text.
  await phone.text('无购车意向').click()
  await phone.text('资金不足').click()
  await phone.fill({ 具体原因: '明年再议' })
  await phone.tap('确定')
  await phone.answer('请确认是否关闭线索')
  await phone.expectToast('关闭线索成功')
  await phone.expectPage(`${root}/list`)

  const [{ clueNum }] = (await seller(clueNewList, { nameOrPhone: '高志远', ...firstPage })).list
  const closed = await seller(clueNewDetail, { clueId: clueNum })
  // The first entry of the lead's log must be the closing, so the list is taken to begin with the
  // newest.
  expect([closed.clueStatus, closed.clueDynamicInfoList[0].content]).toEqual([
    40,
    '关闭线索：资金不足，明年再议',
  ])
  // An array given to `toMatchObject` must match in length too, so this also proves that there is
  // just one visit.
  expect(
    (await seller(salesVisitApi.visitList, { nameOrPhone: '高志远', ...firstPage })).data.list,
  ).toMatchObject([{ visitType: 6, visitStatus: 3 }])
})

test('a lead whose company came from the web before is closed instead of becoming a customer', async ({
  phone,
  backend,
}) => {
  spare('lost', 'the second try is refused: the lead is closed')
  const [lead] = (await backend.as(cast.salesperson)(clueNewList, { clueStatus: 20, ...firstPage })).list
  await phone.signIn(cast.salesperson, `${root}/list`)
  await phone.card(lead.clueNum).click()
  await phone.tap('转客户')
  await phone.choose('车队客户')
  await chooseCompany(phone, '嘉兴瑞丰物流有限公司')
  // The chosen company already exists as a customer, so the page offers to close the lead and no
  // customer form follows.
  await phone.answer('确认后，线索将关闭。')
  await phone.expectToast('关闭线索成功')
  await phone.expectPage(`${root}/details`)
  await expect(phone.text('关闭线索：客户已存在')).toBeVisible()
})
