import { getLostOrderList } from '@/api/marketing/lostOrders'
import { salesPlanApi } from '@/api/marketing/monthPlans'
import { fillReport } from '@e2e/lostOrders/fillReport'
import { cast, expect, spare, test } from '@e2e/support'

test('a review files a lost order, and rolls a demand into the next plan', async ({
  phone,
  backend,
  clock,
}) => {
  spare('once', 'the plan shows what a review has added once its user or the line is back')
  await clock.set('2026-12-26 10:00')
  await phone.signIn(cast.secondSalesperson, '/marketing/crm/visit/planReview/list')
  await phone.card('2026年12月').click()
  await phone.expectPage('/marketing/crm/visit/planReview/edit')
  await phone.relaunch('/marketing/crm/visit/monthPlan/list/index')
  await phone.tap('新增')
  await phone.answer('还未复盘', '去复盘')
  await phone.pick('未签单原因类型', '需求关闭')
  await phone.pick('关闭原因', '丢单')
  await phone.tap('保存')
  await phone.expectToast('请填写丢单信息')
  await phone.tap('点击编辑')
  await fillReport(phone, '3')
  await phone.tap('提交')
  await phone.expectPage('/marketing/crm/visit/planReview/edit')

  await phone.row('未签单原因类型').nth(1).click()
  await phone.choose('需求滚动')
  await phone.pick('需求滚动至', '1月')
  await phone.fill({ 具体原因: '预算延后' })
  for (const row of await phone.row('近期复购需求').all()) {
    await row.click()
    await phone.choose('暂无')
  }
  const reasons = phone.field('请输入理由（2-200字）')
  await expect(reasons).not.toHaveCount(0)
  for (const field of await reasons.all()) await field.fill('顺路回访')
  await phone.tap('保存')
  await phone.answer('加入拜访计划确认', '是')
  await phone.expectToast('保存成功')
  await expect(phone.card('2027年01月拜访计划')).toContainText('草稿')
  await expect(phone.card('12月滚动')).toBeVisible()

  const [ask, page] = [backend.as(cast.secondSalesperson), { pageNum: 1, pageSize: 10 }]
  const reports = await ask(getLostOrderList, {
    ...page,
    type: 1,
    lostTimeStartStr: '2026-12-01',
    lostTimeEndStr: '2026-12-31',
  })
  expect(reports.list.filter(one => one.auditStatus === 2)).toHaveLength(1)
  expect((await ask(salesPlanApi.monthVisitList, { ...page, year: 2027 })).list).toMatchObject([
    { status: 100, customerCount: 1 },
  ])
})
