import { salesBook } from '@/api/marketing/crm'
import { cast, expect, spare, test } from '@e2e/support'

const list = '/marketing/crm/visit/monthPlan/list/index'

test('next month is planned from the 25th, from the order-dispatch table @plain', async ({
  phone,
  page,
  backend,
  clock,
}) => {
  spare('restart', 'the reminder of the review comes again')
  await clock.set('2026-12-20 10:00')
  await phone.signIn(cast.salesperson, list)
  await expect(phone.card('2026年12月')).toBeVisible()
  await expect(phone.button('新增')).toHaveCount(0)
  await clock.set('2026-12-26 10:00')
  await phone.signIn(cast.salesperson, list)
  await phone.tap('新增')
  await phone.answer('还未复盘', '稍后')
  // Also on a short screen, the button that adds customers is in sight.
  await page.setViewportSize({ width: 375, height: 667 })
  const [way, foot] = [phone.button('同步订单调度表客户'), phone.button('提交审批')]
  const topOf = async (one: typeof way) => (await one.boundingBox())!.y
  expect((await topOf(way)) + 44).toBeLessThan(await topOf(foot))
  await way.click()
  for (const place of [0, 1]) {
    await phone.button('去完善').nth(place).click()
    await phone.tick('需领导协助', '否')
    await phone.tick('是否成单', '否')
    await phone.tap('确定')
    await expect(phone.card('已完善')).toHaveCount(place + 1)
    await phone.tap('确认同步')
    if (!place) await phone.answer('还有 1 个客户未完善信息，请点击【去完善】填写后再同步')
  }
  await phone.tap('提交审批')
  await phone.expectToast('请填写市占率目标')
  await phone.fill({ 市占率目标: 30 })
  await phone.tap('提交审批')
  await phone.expectToast('提交审批成功。请等待审核')
  await phone.expectPage(list)
  await expect(phone.card('2027年01月')).toContainText('待审批')
  await backend.decide('陈立 2027-01')
  await phone.card('2027年01月').click()
  await expect(phone.card('2027年01月拜访计划')).toContainText('已审批')
})

test('an approved plan changes with a reason, which the log tells, also after a refusal', async ({
  phone,
  backend,
}) => {
  await phone.signIn(cast.salesperson, list)
  await phone.card('2026年12月').click()
  await phone.tap('变更计划')
  await phone.button('修改').first().click()
  await phone.tap('确定')
  await phone.expectToast('请选择修改拜访计划理由')
  await phone.pick('变更理由', '其他')
  await phone.fill({ 原因: '运量上涨' })
  await phone.tap('确定')
  await expect(phone.field('运力规模')).toHaveValue('80')
  await phone.tap('确定')
  await phone.expectToast('您未修改任何信息，请修改后提交')
  await phone.fill({ 运力规模: 120 })
  await phone.tap('确定')
  await phone.tap('提交审批')
  await phone.expectToast('提交审批成功。请等待审核')
  await phone.expectPage(list)

  await backend.decide('拜访计划变更', 'reject')
  await phone.card('2026年12月').click()
  await phone.tap('变更计划')
  await phone.button('修改').first().click()
  await phone.tap('确定')
  await expect(phone.field('运力规模')).toHaveValue('120')
  await phone.fill({ 运力规模: 100 })
  await phone.tap('确定')
  await phone.tap('提交审批')
  await phone.expectPage(list)
  await backend.decide('拜访计划变更')
  await phone.card('2026年12月').click()
  await phone.tap('变更记录')
  for (const line of ['原因：运量上涨', '运力规模：80万吨/年', '运力规模：100万吨/年'])
    await expect(phone.text(line)).toBeVisible()
})

test('targets are set, and changed twice a month', async ({ phone, backend, clock }) => {
  spare('restart', 'the user would begin the change again')
  await clock.set('2026-12-26 10:00')
  await phone.signIn(cast.salesperson, '/marketing/crm/visit/plan')
  await phone.tap('变更目标')
  for (const [index, toast] of ['编辑成功', '编辑成功', '变更次数已用完，只能新增目标客户'].entries()) {
    await phone.tap('编辑')
    await phone.fill({ 目标台数: 31 + index })
    await phone.tap('保存')
    await phone.expectToast(toast)
  }
  await phone.tap('结束变更')
  await phone.expectToast(/正在编辑中/)
  await phone.tap('取消')
  await phone.answer('有未保存的数据')
  await phone.tap('结束变更')
  await phone.pickDate('目标月份', '2027-01')
  await phone.tap('设定目标')
  await phone.row('车队客户').click()
  await phone.expectToast('请先选择场景客户')
  const { list: customers } = await backend.as(cast.salesperson)(salesBook.getCustomerList, {
    pageNum: 1,
    pageSize: 100,
    filterOwner: '1',
  })
  const fleet = customers.find(one => one.sceneCustomerName)!
  for (const [label, name] of [
    ['场景客户', fleet.sceneCustomerName!],
    ['车队客户', fleet.name],
  ]) {
    await phone.row(label).click()
    await phone.card(name).click()
    await phone.tap('确定')
  }
  await phone.fill({ 目标台数: 8 })
  await phone.tap('提交')
  await phone.expectToast('新增成功')
})
