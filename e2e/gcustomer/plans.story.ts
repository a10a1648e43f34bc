/*
 * Checks the monthly plans for customers abroad: a plan has to reach its issued target, a failed
 * lookup can be tried again, a customer can leave an approved plan, and one of last month can be
 * taken over. Where a test starts with adding a plan, the clock is first set to 26 December 2026,
 * so that the new plan is the one for January 2027. Sales amounts are entered before
 * `finishTarget`, as it ends by confirming the form.
 */
import { internationalPlanApi } from '@/api/gcustomer/monthPlans'
import { expect, spare, test, type Phone } from '@e2e/support'
import { internationalCast } from '@server/gcustomer/cast'

const { representative, otherRegion } = internationalCast
const list = '/gcustomer/monthPlan/list/index'

async function finishTarget(phone: Phone, name: string) {
  await phone.pick('客户', name)
  // This text comes with the customer's purchase history, so the rest is filled in only once that
  // has loaded.
  await expect(phone.text('累计已发车')).toBeVisible()
  await phone.pick('拜访优先级', '高')
  await phone.tick('需领导协助', '否')
  await phone.pickDate('预计购车时间', '2027-01')
  await phone.pick('需求车型')
  await phone.fill({
    需求总台数: 5,
    请输入购车数量: 5,
    请输入运力规模: 80,
    单程路线距离: 120,
    运力描述: '旺季缺车',
  })
  await phone.tick('存在充换电站', '否')
  await phone.tick('有建站计划', '否')
  await phone.tap('确定')
}

test('a plan abroad has to reach its issued target', async ({ phone, backend, clock }) => {
  spare('restart', 'the question about last month comes again')
  await clock.set('2026-12-26 10:00')
  // The other region has no target for January, so no plan can be started there.
  await phone.signIn(otherRegion, list)
  await phone.tap('新增')
  await expect(phone.text('1月目标未下达')).toBeVisible()

  await phone.signIn(representative, list)
  await phone.tap('新增')
  await phone.answer('是否带入', '取消')
  await phone.tap('添加目标客户')
  await phone.fill({ 销售目标金额: 100.1 })
  // This customer already belongs to a colleague's plan for the month. The refusal must leave the
  // amount that was typed before it.
  await phone.pick('客户', 'Budi Santoso')
  await phone.answer('苏晴当月的目标客户')
  await expect(phone.field('销售目标金额')).toHaveValue('100.1')
  await finishTarget(phone, '红河联运')
  await phone.tap('添加目标客户')
  await phone.fill({ 销售目标金额: 100.2 })
  await finishTarget(phone, '湄南金象物流')
  // The two amounts make 100.1 + 100.2 = 200.3, which is just short of the target. With 100.3 for
  // the second customer the sum is 200.4, and that is enough.
  await phone.tap('提交审批')
  await phone.expectToast('填报目标不得少于下达目标，请返回修改')

  await phone.button('修改', phone.card('湄南金象物流')).click()
  await phone.fill({ 销售目标金额: 100.3 })
  await phone.tap('确定')
  await phone.tap('提交审批')
  // Two customers are fewer than the suggested three to five, but this is only a question and the
  // user may submit anyway.
  await phone.answer('目标设定偏少（建议3-5个）', '仍然提交')
  await phone.expectToast('提交审批成功。请等待审核')
  const plans = await backend.as(representative)(internationalPlanApi.monthVisitList, {
    year: 2027,
    pageNum: 1,
    pageSize: 20,
  })
  // `buyNum` is the sum of the sales amounts and not the 5 + 5 trucks.
  expect(plans.list).toMatchObject([{ status: 200, buyNum: 200.4 }])
})

test('what a target lacks about its customer comes with another try', async ({ phone, backend }) => {
  spare(['away', 'once'], 'makes a load fail itself')
  await phone.signIn(representative, '/gcustomer/monthPlan/add/index', { visitMonth: '2027-01' })
  // The rule must stand before the customer is picked, as picking starts the lookup. It holds for
  // one call, so the retry gets the real answer.
  await backend.rule({
    path: internationalPlanApi.visitPlanCustomerCheck.path,
    status: 500,
    body: {},
    times: 1,
  })
  await phone.pick('客户', '红河联运')
  await phone.expectToast('获取客户购买历史数据报错')
  await phone.tap('重试')
  await expect(phone.text('累计已发车')).toBeVisible()
})

test('a customer leaves an approved plan abroad with a reason', async ({ phone, backend }) => {
  await phone.signIn(representative, list)
  await phone.card('2026年12月').click()
  await phone.tap('变更计划')
  await phone.button('移除', phone.card('草原之路货运')).click()
  // Confirmed without a reason, the removal must be refused.
  await phone.tap('确定')
  await phone.expectToast('请选择移除拜访计划理由')
  await phone.pick('变更理由', '客户无需求')
  await phone.fill({ 无需求原因: '项目取消' })
  await phone.tap('确定')
  await phone.tap('提交审批')
  await phone.answer('目标设定偏少', '仍然提交')
  await phone.expectToast('提交审批成功。请等待审核')
  await phone.expectPage(list)
  // The change has to be approved before the plan is opened again to look for its record.
  await backend.decide('拜访计划变更')
  await phone.card('2026年12月').click()
  await phone.tap('变更记录')
  await expect(phone.text('无需求原因：项目取消')).toBeVisible()
})

test("last month's customer needs a month, and his row opens him", async ({ phone, clock }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  await clock.set('2026-12-26 10:00')
  await phone.signIn(representative, list)
  await phone.tap('新增')
  await phone.answer('是否带入', '去带入')
  await phone.card('红河联运').click()
  await phone.tap('确定')
  // Even a draft is refused while the customer taken over has no month for the purchase.
  await phone.tap('保存草稿')
  await phone.expectToast('请填写需求月份')
  await phone.button('修改', phone.card('红河联运')).click()
  await phone.pickDate('预计购车时间', '2027-01')
  await phone.tap('确定')
  await phone.tap('保存草稿')
  await phone.expectPage(list)

  // Opens the page for January with the customer who was just saved, whose heading must lead to
  // his own page.
  await phone.open('/gcustomer/monthPlan/detail/index', { pageType: 'add', visitMonth: '2027-01' })
  await phone.tap('展开')
  await expect(phone.button('收起')).toBeVisible()
  await phone.card('红河联运').getByRole('heading').click()
  await phone.expectPage('/gcustomer/client/customDetail')
  await expect(phone.row('公司名称')).toContainText('红河联运')
})
