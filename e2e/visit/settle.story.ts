/*
 * Covers what happens around a visit: a replacement card for one that timed out, a to-do closed by
 * linking a visit, and the daily report. Managers are played by backend.decide, which settles a
 * pending approval found by its text, while the phone stays signed in as the salesperson. Each
 * story then reads the outcome from the page, and the first also from the visit's detail.
 */
import { salesReplacementApi, salesVisitApi } from '@/api/marketing/visits'
import { cast, expect, spare, test } from '@e2e/support'

const chen = cast.salesperson

test('a replacement card completes a timed-out visit once two managers have passed it @plain', async ({
  phone,
  backend,
}) => {
  const ask = backend.as(chen)
  // Takes the first visit that may still get a card; the id is kept to read its detail at the end.
  const [{ id, customerName }] = await ask(salesReplacementApi.getVisitBukaList)
  await phone.signIn(chen)
  await phone.openTile('拜访列表')
  await phone.tap('更多')
  await phone.page.getByRole('menuitem', { name: '补卡申请' }).click()
  await expect(phone.text('当月剩余补卡次数：3')).toBeVisible()
  await phone.choose()
  await phone.card(customerName).click()

  await phone.pick('补卡时间')
  await phone.fill({ 补卡详细地址: '物流园', 补卡原因: '手机没电', 交谈内容: '谈了明年的采购' })
  await phone.tap('搜索地址')
  await phone.dialog('请选择地址').getByRole('option').first().click()
  await expect(phone.row('补卡地址')).toContainText('西湖区')
  // Everything typed is there but the proof is missing, so this first attempt must be refused.
  await phone.tap('提交')
  await phone.expectToast('请上传补卡凭证')
  await phone.tap('添加照片')
  await phone.addPhoto(phone.page.getByRole('menuitem').first())
  await phone.tick('是否达成目的', '否')
  await phone.pick('活动内容', '用餐')
  await phone.tap('提交')
  await phone.answer('确认提交')
  await phone.expectToast('提交成功')
  await phone.expectPage('/marketing/crm/visit/index')

  await phone.tap('更多')
  await phone.page.getByRole('menuitem', { name: '申请记录' }).click()
  await expect(phone.card(customerName)).toContainText('审批中')
  // Each call gives one approval. Two are needed before the card counts as passed, and the reload
  // fetches the new state.
  await backend.decide(customerName)
  await backend.decide(customerName)
  await phone.reload()
  await expect(phone.card(customerName)).toContainText('已通过')
  // The visit gets status 3, as if ended normally, and the talk from the card. The single no to
  // reaching the purpose is stored as flag 0 on both goals.
  expect(await ask(salesVisitApi.newVisitDetail, { id })).toMatchObject({
    status: 3,
    visitContent: '谈了明年的采购',
    goalList: [{ flag: '0' }, { flag: '0' }],
  })
})

test('a to-do is settled with a visit and a conclusion', async ({ phone, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  await phone.signIn(chen)
  await phone.openTile('拜访待办')
  await phone.card('流失预警').click()
  await expect(phone.text('超期天数：0 天')).toBeVisible()
  // Tried without a linked visit first, which must be refused.
  await phone.tap('提交待办')
  await phone.expectToast('请先关联拜访')
  const title = await phone.page.getByRole('heading', { name: '流失预警' }).innerText()
  await phone.tap('选择拜访')
  // The heading joins the kind of warning with other text; what is left after cutting the kind out
  // serves as the search term for the visits.
  await phone.search(title.replace('流失预警', '').trim())
  await phone.card('已完成').first().click()
  await phone.tap('确定')
  await phone.fill({ 结论: '客户答应续签' })
  await phone.tap('提交待办')

  await phone.tab('审批中(2)').click()
  await expect(phone.card('多次向竞品询价')).toBeVisible()
  // Until this approval the to-do waits under its own tab; only then does it move to the finished
  // ones.
  await backend.decide('流失预警')
  await phone.tab(/^已完成/).click()
  await expect(phone.card('多次向竞品询价')).toBeVisible()
})

test('the daily report keeps what is typed, and never writes it into a day that has not loaded', async ({
  phone,
  backend,
}) => {
  spare('away', 'whoever comes back loads the day again')
  await phone.signIn(chen, '/marketing/crm/visit/visitingDailyReports')
  await phone.fill({ 今日总结: '拜访顺利' })
  // Leaves the page with the summary still unsaved, and saves only after coming back.
  await phone.row('线下拜访').first().click()
  await expect(phone.text('拜访详情（已完成）')).toBeVisible()
  await phone.pressBack()
  await phone.tap('保存')
  await phone.expectToast('保存成功')

  // Must be in place before the date is chosen, since choosing it loads the day. It fails once.
  await backend.rule({ path: 'queryMyDailyReport', status: 500, times: 1 })
  await phone.tap('选择日期')
  await phone.choose('2026年', '12月', '15日')
  await expect(phone.text('个人日报(12/15)')).toBeVisible()
  // The heading already names the new day, but with nothing loaded there must be no way to save
  // over it.
  await expect(phone.button('保存')).toBeHidden()
})
