/*
 * Follows one lead through the phone's pages. A province manager hands it from the regional pool
 * to a salesperson, who makes it a customer, plans a visit and makes the visit; an administrator
 * then finds it in the national report. The steps run in order against one back-end, and each
 * builds on what the one before left there. The report's count is read before the first step and
 * compared in the last.
 */
import { queryNationalReport } from '@/api/marketing/nationalReports'
import { chooseCompany, fillCompany, fillContact } from '@e2e/client/steps'
import { openSlice } from '@e2e/nationalReports/steps'
import { cast, expect, spare, test, today } from '@e2e/support'
import { addPhoto, confirmEnd, depart, tellTalk } from '@e2e/visit/steps'
import { salesCast } from '@server/marketing/cast'

const { provinceManager, salesperson } = cast
const { administrator } = salesCast
/** A lead that waits in the region's pool. */
const lead = '孔令军'
/**
 * Ties the steps together: the lead becomes a customer of this company, and the plan, the visit,
 * the daily report and the national report are searched for the same name.
 */
const company = '北岭砂石运输有限公司'

test('a regional lead becomes a customer, is planned and visited, and the reports tell of it', async ({
  phone,
  page,
  backend,
}) => {
  spare('once', 'taps a row just as the notice of a failure moves it')
  spare('restart', 'what is ticked in a list is ticked again')
  test.slow()
  await phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  // Must be read before the visit is made, as the last step expects this count plus one.
  const before = await backend.as(administrator)(queryNationalReport, { queryDate: `${today} 10:00:00` })

  await test.step('the province manager hands the lead to a salesman', async () => {
    await phone.signIn(provinceManager)
    await phone.openTile('区域线索池')
    await phone.search(lead)
    // A single card with a phone number shows that the search has narrowed the list, before the
    // list is switched to assigning.
    await expect(phone.card('手机号')).toHaveCount(1)
    await phone.tap('批量分配')
    await phone.card(lead).click()
    await phone.tap('分配')
    await phone.answer('您已选中1条线索')
    await page.getByRole('radio', { name: salesperson.name }).click()
    await phone.tap('确认分配')
    await phone.expectToast('批量分配成功')
  })

  await test.step('he makes it a customer', async () => {
    await phone.signIn(salesperson)
    await phone.openTile('线索列表')
    await phone.card(lead).click()
    await phone.tap('转客户')
    await phone.choose('车队客户')
    await chooseCompany(phone, company)
    // Nothing here types this value; it arrives after the company is chosen. Waiting for it keeps
    // `fillCompany` from working on a form that is still changing.
    await expect(phone.field('请输入新能源保有量')).not.toHaveValue('')
    await fillCompany(phone)
    await fillContact(phone, '13705744444')
    for (const label of ['性别', '决策类型']) await phone.pick(label)
    await phone.tap('保存')
    await expect(phone.text('转为客户')).toBeVisible()
    await expect(phone.button('转客户')).toBeHidden()
  })

  await test.step("he takes the customer into the month's plan, to be cared for", async () => {
    await phone.openTile('拜访计划')
    await phone.card('2026年12月').click()
    await phone.tap('变更计划')
    await phone.tap('添加客情维护客户')
    await phone.row('客户').click()
    await phone.search(company)
    await phone.choose(company)
    await phone.pick('计划拜访次数')
    await phone.tap('确定')
    await expect(phone.card(company)).toContainText('客情维护')

    // A customer who is only cared for needs no approval.
    await phone.pressBack()
    // Opens the month afresh, so that the customer is seen in the plan itself and not just in the
    // form that added it.
    await phone.card('2026年12月').click()
    await expect(phone.card(company)).toContainText('客情维护')
  })

  await test.step('he visits it', async () => {
    await phone.openTile('客户')
    await phone.search(company)
    await phone.button('立即拜访', phone.card(company)).click()
    await phone.choose('线下拜访')
    await phone.pick('联系人', '钱卫东')
    await phone.pick('拜访日期')
    await phone.pick('目的', '试驾邀约')
    await phone.tap('保存')
    // The address is filled in without typing. Departing waits for it, and so does the start of
    // the visit below.
    await expect(phone.field('出发详细地址')).not.toHaveValue('')
    await depart(phone)
    await phone.answer('是否自驾', '自驾')

    await expect(phone.field('开始详细地址')).not.toHaveValue('')
    await addPhoto(phone)
    await phone.tick('需求车辆类型', '重卡需求')
    await phone.tap('开始拜访')
    await phone.answer('请确定是否开始拜访')
    await tellTalk(phone)
    await phone.tick('是否达成目的', '是')
    await phone.tap('拜访结束')
    await confirmEnd(phone, '否')
  })

  await test.step("the customer's history and his daily report show the visit", async () => {
    await phone.tap('去完善客户信息')
    await phone.tab('拜访记录').click()
    await expect(phone.text('客户计划明年更新十台牵引车')).toBeVisible()
    await phone.openTile('个人日报')
    await expect(phone.row('线下拜访').filter({ hasText: company })).toBeVisible()
  })

  await test.step('the national report counts it, and names it behind the reached goals', async () => {
    await phone.signIn(administrator)
    await phone.openTile('全国报表')
    // A customer who is only cared for is no target customer.
    const figure = phone.text('拜访非目标客户').locator('..').locator('b')
    // The sum is made with numbers and compared as text: a count of 4 must become "5", where
    // joining strings would give "41".
    await expect(figure).toHaveText(String(Number(before.todayVisitOtherCustomerNum) + 1))
    await phone.tap('拜访详情')
    await phone.tap('拜访目的')
    await openSlice(phone, 'first', '目标达成明细')
    // The salesperson and the company together narrow the rows behind the slice to the visit made
    // above.
    await phone.search(salesperson.name)
    await expect(page.getByRole('row', { name: ' 是 ' }).filter({ hasText: company })).toBeVisible()
  })
})
