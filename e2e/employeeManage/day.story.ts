/*
 * Follows a service advisor through attendance and visits: clocking in, the clocks and summary of
 * a visit, a make-up clock with its approval, and a clock setup that fails to load. The steps are
 * taken on the phone, while the backend fixture decides approvals, injects the failure and reads
 * back what was stored. A position is simulated before each sign-in, since clocking records a
 * place.
 */
import { expect, spare, test } from '@e2e/support'
import { today } from '@e2e/support/clock'
import * as api from '@/api/serviceStation/employeeManage'
import { cast } from '@server/core/cast'

const lin = cast.serviceAdvisor
const home = '/serviceStation/employeeManage/index'
const position = { longitude: 120.15, latitude: 30.27 }

test('the day starts with a photo, not before five, and switches reporting on', async ({
  phone,
  backend,
  clock,
  page,
}) => {
  spare(['lost', 'once'], 'the user would tap the switch instead')
  spare('double', 'the clock is set before the second half of the first tap')
  // The clock is set before the sign-in, so the page opens a minute before five.
  await clock.set(`${today} 04:59`)
  await phone.simulate({ position })
  await phone.signIn(lin, home)
  await phone.tap('上班打卡')
  await phone.expectToast('打卡配置异常，请刷新后重试')

  await clock.set(`${today} 08:00`)
  await phone.tap('上班打卡')
  // The place is confirmed before the missing photo is noticed, so the same question has to be
  // answered again after the photo.
  await phone.answer('打卡地点')
  await phone.expectToast('请上传水印照片')
  await phone.addPhoto()
  await phone.answer('打卡地点')
  await phone.expectToast('签到成功！')
  await expect(page.getByRole('switch', { name: '启动定位服务' })).toBeChecked()
  // The array must hold exactly one entry, so the refused attempts have left none. The time is
  // matched up to 08:0, which allows nine minutes for the steps in between.
  expect(await backend.as(lin)(api.getUserSignUpInfo)).toMatchObject([
    {
      district: '330106',
      address: '北山街道环城西路20号',
      picList: [expect.any(String)],
      time: expect.stringContaining(`${today} 08:0`),
    },
  ])
})

test('a visit is saved, clocked four times, summed up, and gets its voice', async ({ phone, backend }) => {
  const ask = backend.as(lin)
  // The new visit is attached to this calendar, so its id has to be known before the form opens.
  const { id: calendarId } = await ask(api.initCalendar, {})
  await phone.simulate({ position })
  await phone.signIn(lin, home)
  await phone.open('/serviceStation/employeeManage/workMatter/addWorkMatter', { calendarId })
  await phone.pick('拜访类型', '客户关怀')
  await phone.pick('客户名称', '泰田物流')
  await phone.pick('拜访方式', '现场拜访')
  await phone.pick('开始时间')
  await phone.pick('结束时间')
  await phone.tap('保存')
  await phone.expectToast('联系人不能为空')
  await phone.fill({ 联系人: '周永福', 电话号码: '13857160000' })
  await phone.tap('保存')
  await phone.card('泰田物流').click()

  // Each clock takes its own button away, so the first one left is the next step, and the count
  // falls from 3 to 0.
  for (const left of [3, 2, 1, 0]) {
    await phone.button('打卡').first().click()
    await phone.addFromAlbum()
    await phone.answer('打卡地点')
    await expect(phone.button('打卡')).toHaveCount(left)
  }
  await phone.expectToast('打完结束卡之后,请填写工作小结！')
  // One character short of 50, so leaving the page is met with a complaint.
  await phone.fill({ 描述: '字'.repeat(49) })
  await phone.tap('返回')
  await phone.expectToast('工作小结字数需要大于50字')

  // A function, so that the list is fetched afresh at the moment of the check.
  const voices = async () =>
    (await ask(api.getCustomerSoundList, { startDate: today, pageNum: 1, pageSize: 10 })).list
  await phone.row('客户声音').click()
  await phone.fill({ 声音原文: '随便聊了聊' })
  await phone.tap('保存')
  await phone.answer('内容检查未通过', '取消')
  // Cancelling after the failed content check must store nothing, while confirming below saves the
  // same text.
  expect(await voices()).toEqual([])
  await expect(phone.dialog()).toBeHidden()
  await phone.tap('保存')
  await phone.answer('内容检查未通过')
  await phone.expectToast('保存成功')
  await expect(phone.text('本次拜访客户声音已录入')).toBeVisible()
  // The unfinished summary has to survive the way to the voice page and back.
  await expect(phone.field('描述')).toHaveValue('字'.repeat(49))
  await phone.open('/serviceStation/employeeManage/workMatter/icsList')
  await expect(phone.card('13857160000')).toBeVisible()
})

test('a make-up clock is rejected, edited, and fills its step once passed', async ({ phone, backend }) => {
  await phone.simulate({ position })
  await phone.signIn(lin, home)
  await phone.tap('2026-12-09')
  await phone.card('2026-12-09').click()
  await phone.tap('补卡')
  await phone.pressBack()
  await phone.card('2026-12-09').click() // the day is still chosen
  await phone.tap('补卡')
  await phone.pick('补卡时间')
  await phone.row('地址').click()
  await expect(phone.text('附近地点')).toBeVisible()
  await expect(phone.button('取消')).toBeHidden()
  // Focusing the search field brings up a cancel button, and cancelling only ends the search. No
  // place is chosen yet, so 确定 stays disabled.
  await phone.field('请输入地点关键词').click()
  await phone.tap('取消')
  await expect(phone.button('取消')).toBeHidden()
  await expect(phone.button('确定')).toBeDisabled()
  await phone.text('西湖物流园').last().click()
  await phone.tap('确定')
  await phone.fill({ 补卡事由: '没有信号' })
  await phone.tap('提交')
  await phone.expectToast('请上传佐证图片')
  await phone.addFromAlbum()
  await phone.tap('提交')
  await phone.expectToast('提交成功')
  await phone.expectPage(home)

  // A rejected application can be edited with its old entries still filled in, and goes through
  // approval a second time.
  await backend.decide('补卡申请', 'reject')
  await phone.open('/serviceStation/employeeManage/attendance/applyRecord')
  await phone.button('编辑', phone.card('2026-12-09')).click()
  await expect(phone.field('补卡事由')).toHaveValue('没有信号')
  await phone.tap('提交')
  await phone.expectToast('提交成功')
  await backend.decide('补卡申请')

  const [{ busiId, clockTime }] = (
    await backend.as(lin)(api.getCompensateCardList, { pageNum: 1, pageSize: 1 })
  ).list
  const matter = await backend.as(lin)(api.getWorkMatterDetail, { id: busiId })
  // Index 3 is the fourth clock step of the day's matter, which takes over the time of the
  // application that was passed.
  expect(matter.scSignUpResponseList[3]).toMatchObject({ time: clockTime, district: '330106' })
})

test('clock steps that failed to load come with the tap that needs them', async ({ phone, backend }) => {
  spare('once', 'makes a load fail itself')
  spare('away', 'whoever comes back has them loaded again')
  // Only the first request for the setup fails, so the tap further down can load it.
  await backend.rule({ path: 'sign-up-config', status: 500, times: 1 })
  await phone.simulate({ position })
  await phone.signIn(lin, home)
  await expect(phone.text('部分内容未能加载')).toBeVisible()
  await phone.tap('上班打卡')
  // Cancelling is enough here, because the question itself appears only once the steps are loaded.
  await phone.answer('打卡地点', '取消')
  await expect(phone.text('下班卡')).toBeVisible()
})
