import {
  closeOrderApi,
  postExclusiveServiceUpdateState,
  repackOrderApi,
  returnVisitList,
} from '@/api/svcdesk/exclusive'
import { submitRaise } from '@/api/svcdesk/appraisals'
import { cast, expect, spare, test } from '@e2e/support'
import { firstPage } from './orders'

const lin = cast.serviceAdvisor

test('an order is derived for the right truck, and its closing is delayed', async ({
  phone,
  page,
  backend,
}) => {
  await phone.signIn(lin, '/svcdesk/exclusive/order/derive')
  await phone.pick('客户信息', '顺通运输 刘经理_13857101111')
  await phone.fill({ 客户问题: '雨刮不回位' })
  await phone.pick('问题类别')
  await phone.tap('确 定')
  await phone.expectToast('校验失败')
  await expect(phone.text('请选择车辆信息')).toBeVisible()
  await phone.pick('车辆信息')
  await phone.tap('确 定')
  await phone.expectToast('派生工单成功!')

  await phone.card('雨刮不回位').click()
  await expect(phone.text('【车架号】: LKVTR6E40T1007101')).toBeVisible()
  await phone.tap('关闭工单')
  await page.getByRole('switch', { name: '是否延迟关闭' }).click()
  await phone.pick('延迟关闭时间')
  for (const [reason, toast] of [
    ['一二三四五六七八九', '内容不能少于10个字'],
    ['一二三四五六七八九十', '操作成功'],
  ]) {
    await phone.fill({ 延迟关闭原因: reason })
    await phone.tap('延迟关闭')
    await phone.expectToast(toast)
  }
  await expect(phone.text('审批中')).toBeVisible()
  await backend.decide('工单延期关闭')
  await phone.tap('返回')
  await expect(phone.card('雨刮不回位')).toContainText('延期关闭')
  await phone.tap('返回')
  await phone.expectPage('/svcdesk/exclusive/order/derive')
  await expect(phone.field('客户问题')).toHaveValue('')
})

test('a dissatisfied customer gets one order and one next visit, though a try fails', async ({
  phone,
  page,
  backend,
}) => {
  spare('lost', 'makes a try fail itself')
  spare('double', 'makes a try fail itself')
  const visits = () => backend.as(lin)(returnVisitList, firstPage)
  const before = await visits()
  const { visitId, visitNo } = before.list.findLast(
    one => one.state === 1 && one.visitNode === 60 && one.deviceList.length === 1,
  )!
  let evaluations = 0
  page.on('request', request => (evaluations += Number(request.url().endsWith(submitRaise.path))))

  await phone.signIn(lin, '/svcdesk/exclusive/back/index')
  await phone.card(visitNo).click()
  await phone.tap('立即回访')
  await phone.tap('立即呼叫')
  await phone.tap('虚拟号码呼叫')
  await expect(phone.button('记录结果').first()).toBeVisible()
  await phone.tap('记录结果')
  await phone.dialog().getByRole('radio').first().click()
  await page.getByRole('switch', { name: '是否下次回访' }).click()
  await page.getByRole('switch', { name: '是否需要派生工单' }).click()
  await phone.fill({ 客户问题: '电耗偏高' })
  await phone.pick('问题类别')
  await phone.tap('派生工单')
  await phone.expectToast('请填写原因说明!')
  expect(evaluations).toBe(0)

  await phone.fill({ 原因说明: '检修后再确认' })
  await page.route(
    `**/${repackOrderApi.path}`,
    route => route.fulfill({ status: 400, json: { message: '工单系统繁忙' } }),
    { times: 1 },
  )
  await phone.tap('派生工单')
  await phone.expectToast('工单系统繁忙')
  await phone.tap('派生工单')
  await phone.expectToast('派生工单成功!')

  const after = await visits()
  expect([evaluations, after.total]).toEqual([1, before.total + 1])
  expect(after.list.find(one => one.visitId === visitId)).toMatchObject({
    state: 2,
    commentFlag: 2,
    issueList: [{ statusName: '待处理' }],
  })
  await phone.relaunch('/pages/index')
  await expect(page.locator('.services')).toContainText(String(after.total))
})

test("a customer's request is closed, and a second try repeats only what failed", async ({ phone, page }) => {
  spare('lost', 'makes a try fail itself')
  const steps = [submitRaise, closeOrderApi, postExclusiveServiceUpdateState].map(one => one.path)
  const sent: string[] = []
  page.on('request', request => sent.push(...steps.filter(path => request.url().endsWith(path))))
  await page.route(`**/${steps[2]}`, route => route.fulfill({ status: 400, json: {} }), { times: 1 })

  await phone.signIn(lin, '/svcdesk/exclusive/service/index')
  await phone.card('专属服务单号').first().click()
  await phone.tap('记录结果')
  const satisfied = phone.dialog().getByRole('radio', { name: '满意', exact: true })
  await expect(satisfied).toHaveCount(2)
  for (const face of await satisfied.all()) await face.click()
  await phone.dialog().getByRole('radio', { name: '5星' }).click()
  for (const toast of ['关闭服务单失败，请稍后重试', '关闭服务单成功!']) {
    await phone.tap('关闭服务')
    await phone.expectToast(toast)
  }
  await expect(phone.dialog()).toBeHidden()
  await expect(phone.text('回访完成')).toBeVisible()
  await expect(page.getByRole('definition').filter({ hasText: /^满意$/ })).toBeVisible() // the same word as in the closing sheet
  expect(sent).toEqual([...steps, steps[2]])
})

test("an evaluation's sheet stays until it has arrived and its order is derived", async ({ phone, page }) => {
  spare('lost', 'looks at what is still being sent')
  let arrive = () => {}
  const held = new Promise<void>(resolve => (arrive = resolve))
  await page.route(`**/${submitRaise.path}`, route => held.then(() => route.fallback()))

  await phone.signIn(lin, '/svcdesk/exclusive/service/index')
  await phone.card('专属服务单号').first().click()
  await phone.tap('记录结果')
  const dissatisfied = phone.dialog().getByRole('radio', { name: '不满意' })
  await expect(dissatisfied).toHaveCount(2)
  for (const face of await dissatisfied.all()) await face.click()
  await phone.dialog().getByRole('radio', { name: '1星' }).click()
  await phone.fill({ 客户问题: '电耗偏高' })
  await phone.pick('问题类别')
  await phone.tap('派生工单')
  await expect(phone.dialog('客户满意度评价')).toHaveAttribute('inert')
  arrive()
  await phone.expectToast('派生工单成功!')
  await expect(phone.text('派生工单号')).toBeVisible()
})
