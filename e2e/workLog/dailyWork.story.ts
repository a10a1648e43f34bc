/*
 * Covers the salesperson's daily routine: clocking in, writing a work log and planning tomorrow.
 * The first two provoke each refusal in turn and mend only what it complains about, so the order
 * of the attempts decides which message appears.
 */
import { cast, expect, start, test, today } from '@e2e/support'

test('clocking in needs a place and a photo', async ({ phone }) => {
  await phone.simulate({ position: 'refused' })
  await phone.signIn(cast.salesperson, '/marketing/crm/clock/index')
  await phone.tap('打卡')
  await phone.expectToast('请获取省市区')
  await phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  // The new position is only used once the page has loaded again.
  await phone.reload()
  await expect(phone.text('当前打卡地点：浙江省')).toBeVisible()
  await phone.tap('打卡')
  await phone.expectToast('请上传图片')
  await phone.addFromAlbum()
  await phone.tap('打卡')
  // Fifteen characters of a time such as 2026-12-16 10:00 leave out the last digit, so the check
  // holds even if a few minutes pass.
  await expect(phone.card(`当前打卡时间：${start.slice(0, 15)}`)).toBeVisible()
})

test('a log stays within its day, and keeps its photo', async ({ phone, page }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/workLog/index')
  await phone.tap('添加')
  await phone.pickDate('开始时间', `${today} 09:00`)
  await phone.pickDate('结束时间', '2026-12-17 09:00')
  // The end on the next day is refused as soon as it is picked, without saving.
  await phone.expectToast('日志不能跨天')
  await phone.pickDate('结束时间', `${today} 09:30`)
  await phone.pick('工作类型')
  await phone.fill({ 工作内容: '陪客户试驾' })
  await phone.addFromAlbum()
  // A start of 09:45 after the end at 09:30 can be picked, and is refused only on saving.
  await phone.pickDate('开始时间', `${today} 09:45`)
  await phone.tap('保存')
  await phone.expectToast('开始时间不能大于结束时间')
  await phone.pickDate('开始时间', `${today} 09:00`)
  await phone.tap('保存')
  await phone.expectToast('创建成功')
  await phone.card('陪客户试驾').click()
  await phone.reload() // until then it shows the phone's own copy
  await expect(page.locator('img[src*="/files/"]')).toBeVisible()
})

test('tomorrow is planned with two cards', async ({ phone, page }) => {
  await phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await phone.signIn(cast.salesperson, '/marketing/crm/tomorrowPlan/index')
  for (const place of [0, 1]) {
    // The first card is there from the start, so a new one is added only for the second.
    if (place) await phone.tap('新增')
    await phone.row('客户').nth(place).click()
    await phone.card('物流有限公司').nth(place).getByRole('heading').click()
    await expect(phone.row('角色').nth(place)).toContainText('老板')
    // The destination is filled in from the chosen customer; waiting for it keeps the plan from
    // being sent without one.
    await expect(phone.row('目的地').nth(place)).not.toContainText('请选择')
    await phone.field('计划内容').nth(place).fill('洽谈报价')
  }
  const sent = page.waitForRequest(/v1\/tomorrowPlan/)
  await phone.tap('提交')
  await phone.expectToast('提交成功')
  // Both cards travel in one request, as a list of two.
  expect((await sent).postDataJSON()).toHaveLength(2)
})
