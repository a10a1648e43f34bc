/*
 * Walks through the work of a service station: planning and making visits, passing an order on,
 * reviewing a service, and browsing stations. Several tests read the result as somebody other than
 * the user on the phone, or on another page, so that a change is seen from both sides. Simulated
 * positions, cameras, dates and delays create the situations that the pages have to cope with.
 */
import { expect, photo, spare, test } from '@e2e/support'
import { getAreaList, getEvaluateGradeCount, workOrderDetail } from '@/api/serviceStation/station'
import { getMyVisitList, taskStatus } from '@/api/serviceStation/visitPlan'
import { at, cast, orgs } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'

const lin = cast.serviceAdvisor

test('a new customer is planned for next month, and visited', async ({ phone, backend, clock }) => {
  spare('once', 'only a real tap opens the camera')
  // The plan is for the following month, so this date fixes the title 2027-01 that the approval is
  // found by below.
  await clock.set('2026-12-26 10:00')
  const position = { longitude: 120.15, latitude: 30.27 }
  await phone.simulate({ position })
  await phone.signIn(lin, '/serviceStation/myCustomer/index')
  await phone.tap('添加客户')
  await phone.pick('企业名称/姓名', '泰田物流')
  await phone.pick('车队名称', '泰田冷链车队')
  await phone.tap('提交')
  await phone.expectToast('提交成功')

  await phone.relaunch('/serviceStation/visitPlan/list')
  await phone.tap('新增拜访计划')
  await phone.tap('添加拜访客户')
  await phone.pick('车队名称', '泰田冷链车队')
  await phone.tap('添加拜访人员')
  await phone.fill({ 姓名: '周永福', 电话: '13857160000' })
  await phone.dialog().getByRole('radio', { name: '司机' }).click()
  await phone.choose()
  // Both helpers come from another centre than the first one shown. The inner choose(name) takes
  // the person, and the last choose() closes the helper's own dialog. Two is the limit, which the
  // third attempt after the loop runs into.
  for (const name of ['汤伟', '尤海']) {
    await phone.tap('添加协助人员')
    await phone.row('直服中心').click()
    await expect(phone.dialog()).toContainText('南京江宁')
    await phone.choose('南京江宁')
    await phone.row('姓名').click()
    await expect(phone.dialog()).toContainText('施永康')
    await phone.choose(name)
    await phone.choose()
  }
  await phone.tap('添加协助人员')
  await phone.expectToast('最多只能添加两位协助人员')
  await phone.row('拜访内容').click()
  await phone.fill({ 请输入拜访内容: '冬季保养' })
  await phone.choose()
  await phone.tap('确认')
  await phone.tap('提交')
  await phone.expectToast('提交审批成功。请等待审核')

  // A visit task can be created only from a plan that has been approved.
  await backend.decide('2027-01 拜访计划')
  // Opening the list on top of the visits lets 返回 lead back to them once the task exists.
  await phone.relaunch('/serviceStation/myVisit/index')
  await phone.open('/serviceStation/visitPlan/list')
  await phone.tap('创建拜访任务')
  await phone.answer('请确认是否创建拜访任务！')
  await phone.expectToast('创建成功')
  await phone.tap('返回')
  await phone.button('出发', phone.card('泰田冷链车队')).click()
  await phone.expectPage('/serviceStation/myVisit/detail')
  await phone.tap('出发')
  await phone.answer('确定出发拜访泰田冷链车队吗')
  await phone.tap('到达')
  await phone.expectToast('请上传到达地图片')
  // The permission is withdrawn in the middle of the visit: adding a photo needs a position, and
  // the complaint comes before any picture is taken.
  await phone.simulate({ position: 'refused' })
  await phone.tap('添加照片')
  await phone.expectToast('未获得定位权限，请到系统设置中开启')
  await phone.simulate({ position })
  await phone.addPhoto()
  await phone.tap('到达')
  await phone.tap('结束拜访')
  await phone.expectToast('请输入拜访结果')
  await phone.pick('结果类型', '主机复购')
  await phone.fill({ 拜访结果: '明年增购两台' })
  await phone.addPhoto()
  // Arrival and ending each number their pictures from 1, so the name occurs twice.
  await expect(phone.button('照片 1')).toHaveCount(2)
  // The result and the photo must still be there after a reload, since the visit is ended without
  // entering them again.
  await phone.reload()
  await phone.tap('结束拜访')
  await expect(phone.text('已结束')).toBeVisible()

  const ended = { status: taskStatus.ended, pageNum: 1, pageSize: 1 }
  const [task] = (await backend.as(lin)(getMyVisitList, ended)).list
  // Two digits allow a difference of less than 0.005, so values between about 120.150 and 120.160
  // pass.
  const located = { longitude: expect.closeTo(120.155, 2) }
  expect(task).toMatchObject({ start: located, reach: located, end: located })
})

test('an order goes to another station, without a position and at the second try', async ({
  phone,
  backend,
}) => {
  spare('restart', 'the way back is longer after one')
  const manager = at(cast.stationManager, orgs.socialStation)
  const workOrderId = demoOrderId('newRescue', orgs.socialStation.id)
  // Without a position the page complains, but the search by name still works.
  await phone.simulate({ position: 'refused' })
  await phone.signIn(manager, '/serviceStation/serviceOrder/index', { orderType: 'NO_DISPATCHED' })
  await phone.button('转派').first().click()
  await phone.dialog().getByRole('textbox').fill('人手不足')
  await phone.dialog().getByRole('button').last().click()
  await phone.expectToast('未获得定位权限，请到系统设置中开启')

  await phone.search('澄湾')
  // The first try picks the manager's own station, which is turned down. The page stays usable for
  // a second choice.
  await phone.card('澄湾社会服务站').getByRole('heading').click()
  await phone.tap('确定服务')
  await phone.expectToast('不能转派给本服务站')
  await phone.tap('返回')
  await phone.search('岚川')
  await phone.card('岚川销售服务中心').getByRole('heading').click()
  await phone.tap('确定服务')
  await phone.expectToast('转派成功')
  await phone.expectPage('/serviceStation/serviceOrder/index')
  // Going back must skip the station search that has done its job and land on the home page.
  await phone.tap('返回')
  await phone.expectPage('/pages/index')
  // The order has moved, not been copied: the advisor at the receiving station can read it, and
  // the former station no longer finds it.
  expect(await backend.as(lin)(workOrderDetail, { workOrderId })).toMatchObject({
    serviceStationId: orgs.dealer.id,
  })
  await expect(backend.as(manager)(workOrderDetail, { workOrderId })).rejects.toThrow('不存在')
})

test("a review shows at its station, and in the engineer's profile", async ({ phone, backend, page }) => {
  const stationId = orgs.dealer.id
  // The count is taken before the review, so the tab can be expected to show one more, whatever
  // the demo data holds.
  const before = await backend.as(lin)(getEvaluateGradeCount, { id: stationId })
  await phone.signIn(cast.engineer, '/serviceStation/serviceStand/evaluate', {
    id: demoOrderId('toEvaluate'),
  })
  // Exact names keep a short label such as 一般 from matching a longer one that contains it.
  const mark = (name: string) => page.getByRole('radio', { name, exact: true }).click()
  for (const name of ['有配件', '小于15分钟', '合理完成', '一般']) await mark(name)
  await phone.tap('提交')
  await phone.answer('确定提交该评价')
  // A middling mark also needs a reason, and this is checked only after the confirmation.
  await phone.expectToast('请选择差评原因')
  await mark('服务态度')
  await phone.fill({ 评价内容: '态度还可以再好些' })
  await phone.addFromAlbum()
  await expect(phone.button('照片 1')).toBeVisible()
  await phone.tap('提交')
  await phone.answer('确定提交该评价')
  await phone.expectToast('评价成功')
  await phone.expectPage('/serviceStation/serviceOrder/franchiseDetail')

  await phone.open('/serviceStation/serviceStand/evaluateList', { stationId })
  await phone.tab(`中评 ${before.generalCount + 1}`).click()
  await expect(phone.card('态度还可以再好些')).toBeVisible()
  await phone.open('/serviceStation/serviceProfile/index')
  await phone.tap('满意度明细')
  await expect(page.getByRole('cell', { name: '一般' })).toBeVisible()
})

test('a review offers the settings for a refused camera, and to clear nine pictures', async ({
  phone,
  page,
}) => {
  await phone.simulate({ camera: 'refused' })
  await phone.signIn(cast.engineer, '/serviceStation/serviceStand/evaluate', {
    id: demoOrderId('toEvaluate'),
  })
  await phone.tap('添加照片')
  await page.getByRole('menuitem', { name: '拍照' }).click()
  await phone.answer('没有开启权限', '设置')

  // An empty simulation lifts the refusal, so pictures can be added again.
  await phone.simulate({})
  await phone.addFromAlbum(undefined, Array(9).fill(photo))
  await expect(phone.text('9 / 9')).toBeVisible()
  await phone.tap('添加照片')
  // At nine the button offers to clear the pictures instead of adding one. Cancelling keeps all
  // nine, while confirming empties the grid and goes on to the menu, so a single new picture gives
  // 1 / 9.
  await phone.answer('是否清空现有图片', '取消')
  await expect(phone.text('9 / 9')).toBeVisible()
  await phone.tap('添加照片')
  await phone.answer('是否清空现有图片')
  await phone.addPhoto(page.getByRole('menuitem', { name: '从相册选择' }))
  await expect(phone.text('1 / 9')).toBeVisible()
})

test('the success of an appointment leads to the checks, and is gone then', async ({ phone }) => {
  await phone.signIn(lin, '/serviceStation/myVisit/index')
  // The visits lie beneath the success page. Going back leads first to the checks and then to the
  // visits, without passing the success again.
  await phone.open('/serviceStation/serviceStand/success')
  await expect(phone.text('服务预约成功')).toBeVisible()
  await phone.pressBack()
  await phone.expectPage('/serviceStation/newCheckOrder/businessIndex')
  await phone.pressBack()
  await phone.expectPage('/serviceStation/myVisit/index')
})

test('the stations stay in sight while the regions over them load', async ({ phone, page, backend }) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await phone.signIn(cast.engineer, '/serviceStation/station/index')
  const station = phone.card('南京江宁直服站')
  await expect(station).toBeVisible()
  // The rule is set once the stations are visible, so it slows down only the loads that follow.
  await backend.rule({ path: getAreaList.path, delay: 3000 })
  await phone.button('附近').tap()
  await expect(page.getByText('正在加载')).toBeVisible()
  // One second is well within the three-second delay, so the card has to be there during the load
  // and not just after it.
  await expect(station).toBeVisible({ timeout: 1000 }) // the list stays while it loads again
})
