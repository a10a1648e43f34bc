/*
 * Walks a salesperson's plan through a single phone session: refused and granted authorisation,
 * moving it into today, clocking in, the AI check and the work summary. What the page claims is
 * compared with the calendar that the backend returns for the same user. The steps build on one
 * another, so their order matters.
 */
import { expect, test } from '@e2e/support'
import { initTripCalendar } from '@/api/office/trip'
import { cast } from '@server/core/cast'

test("a plan becomes today's matter, which is checked and summed up", async ({ phone, backend, clock }) => {
  const day = () => backend.as(cast.salesperson)(initTripCalendar, {})
  await phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await phone.signIn(cast.salesperson, '/office/trip/index')
  await phone.tab('行程计划').click()
  await phone.tap('添加')
  await phone.pick('开始时间')
  await phone.pick('结束时间')
  await phone.pick('类型', '供应商考察')
  await phone.pick('子类型', '质量审核')
  await phone.row('供应商').click()
  await phone.card('岚川车桥').click()
  await phone.tap('确定')
  await phone.tap('保存')
  // Refusing the authorisation must store nothing, which the backend's empty plan list proves; the
  // same form is then saved again with consent.
  await phone.answer('飞书授权', '拒绝')
  await expect(phone.dialog()).toBeHidden()
  expect((await day()).workPlanDTOList).toEqual([])
  await phone.tap('保存')
  await phone.answer('飞书授权', '授权')
  await phone.expectToast('保存成功')

  await phone.tap('转今日行程')
  await phone.expectToast('操作成功')
  expect((await day()).workMattersDTOList).toHaveLength(1)
  await phone.tab('行程管理').click()
  await phone.tap('签到')
  await phone.expectToast('打卡成功')
  await expect(phone.button('签退')).toBeVisible()

  await phone.card('供应商考察').click()
  // The number is shown masked: 138, four asterisks, then the last four digits.
  await expect(phone.field('电话号码')).toHaveValue(/^138\*{4}\d{4}$/)
  await phone.tap('AI检测')
  await expect(phone.text('AI正在检测中,请稍等...')).toBeVisible()
  // The result is fetched only after the clock has moved on by six seconds; until then the check
  // counts as running.
  await clock.pass(6000)
  await phone.tap('刷新结果')
  await expect(phone.text('有待完善')).toBeVisible()

  await phone.open('/pages/work-summary/my-summary')
  await expect(phone.card('2026-12-16')).toContainText('岚川车桥')
})
