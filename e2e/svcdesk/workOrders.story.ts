/*
 * Stories about work orders: answering, transferring, appealing, assisting, labelling and
 * messaging. Most steps go through the phone, while the backend is asked directly for ids, for
 * preparations that aren't the point of the story, and for results the screen doesn't show.
 * Several stories change between cast members, because what one does has to appear, or stay
 * hidden, for another. Orders are found by a piece of their text, so those texts must stay unique
 * among a person's orders.
 */
import dayjs from 'dayjs'
import { feedbackAdd, getFeedBackList } from '@/api/svcdesk/feedback'
import { appealList, getIssueDetails, getIssuelabel, turnToEmployee } from '@/api/svcdesk/workOrders'
import { cast, expect, spare, start, test, type Phone } from '@e2e/support'
import { firstPage, orderAbout } from './orders'

const { serviceAdvisor: lin, stationManager: wu } = cast

/**
 * The row differs between the two callers, the person doesn't: it is wu both for a transfer and
 * for an authorisation. The search narrows the list before the box is ticked.
 */
async function pickColleague(phone: Phone, row: string) {
  await phone.row(row).click()
  await phone.search(wu.name)
  await phone.page.getByRole('checkbox', { name: wu.name }).click()
  await phone.tap('完成')
}

test('a hotline order is answered late, becomes a repair, and counts as a problem', async ({
  phone,
  page,
  backend,
}) => {
  spare('once', "without the customer's trucks, the user types the frame number")
  await phone.signIn(lin, '/svcdesk/myOrder/index')
  await phone.card('无法上高压').click()
  await phone.tap('下发服务单')
  // An order can't be passed on before the customer was called. The same tap goes through further
  // down, once the call is on record.
  await phone.expectToast('请联系客户！')
  await phone.tap('呼叫')
  await phone.tap('虚拟号码呼叫')
  await expect(phone.text('通话记录')).toBeVisible()
  const { id } = await orderAbout(backend.as(lin), '无法上高压')
  // The call has to count as the response and be recorded under the caller's name, not only show
  // on the page.
  expect(await backend.as(lin)(getIssueDetails, { id })).toMatchObject({
    responseTime: expect.any(String),
    callRecords: [{ callerName: lin.name }],
  })

  await phone.tap('下发服务单')
  await page.getByRole('radio', { name: '到店维修' }).click()
  await phone.fill({ 请搜索服务站: '岚川', 请输入问题说明: '绝缘故障待查' })
  await phone.tap('搜索')
  await expect(phone.dialog('选择服务站')).toBeVisible()
  await phone.choose()
  await phone.tap('下发服务单')
  await phone.expectToast('下发成功')

  await phone.open('/svcdesk/problem/index')
  await phone.tap(/服务部/)
  await phone.tap(/林晓航/)
  // The problem report is opened by department, then by person, and has to list this order as
  // answered too late.
  await expect(phone.card('无法上高压')).toContainText('响应不及时')
  // The other end of the order: the station finds the repair waiting to be assigned.
  await phone.signIn(wu, '/serviceStation/serviceOrder/index')
  await expect(phone.card('LKVTR6E40T1007100').first()).toContainText('待派工')
})

test('a transfer is accepted; another lapses after 15 minutes', async ({ phone, backend, clock }) => {
  await phone.signIn(lin, '/svcdesk/myOrder/index')
  await phone.card('咨询首保').click()
  await phone.tap('转办')
  await pickColleague(phone, '被转办人')
  // The two sides of the limit: nine characters are refused, ten are accepted. The refusal has to
  // leave the form usable, as the second pass fills in the same field and confirms again.
  for (const [reason, toast] of [
    ['一二三四五六七八九', '转办原因内容不能少于10个字'],
    ['一二三四五六七八九十', '操作成功'],
  ]) {
    await phone.fill({ 请输入转办原因: reason })
    await phone.tap('确认')
    await phone.tap('转办确认')
    await phone.expectToast(toast)
  }
  await phone.expectPage('/svcdesk/myOrder/index')
  await phone.signIn(wu, '/svcdesk/myOrder/index')
  await phone.card('咨询首保').click()
  await phone.tap('接收工单')
  await phone.answer('确认接收此工单？')
  await phone.expectToast('确认成功')

  const ask = backend.as(lin)
  const { id } = await orderAbout(ask, '无法上高压')
  // The second transfer is made without the pages, since only its lapse matters here. The receiver
  // is given by id, with name and phone left empty.
  await ask(turnToEmployee, {
    id,
    issueId: id,
    receiverId: wu.memberId,
    receiverName: '',
    receiverPhone: '',
    remark: '请协助处理这张热线工单',
  })
  await phone.open('/svcdesk/myOrder/details', { id })
  // Shows that the transfer was open before the clock moves. Without this, the order's absence
  // below would prove nothing.
  await expect(phone.button('接收工单')).toBeVisible()
  // 15 * 60_000 is 900,000 milliseconds, exactly the quarter of an hour, so the transfer has to
  // lapse at the limit and not just after it.
  await clock.set(clock.now() + 15 * 60_000)
  await phone.open('/svcdesk/myOrder/index')
  // This order, accepted above, has to show first: toBeHidden also passes while the list is still
  // empty.
  await expect(phone.card('咨询首保')).toBeVisible()
  await expect(phone.card('无法上高压')).toBeHidden()
})

test("the leader decides an appeal on a station's feedback", async ({ phone, page, backend }) => {
  const reporter = backend.as(cast.socialEngineer)
  // The feedback comes from another cast member, who is asked again at the end whether it has
  // moved on.
  await reporter(feedbackAdd, {
    customerName: '谢东',
    customerPhone: '13900139016',
    content: '结算金额不对',
    issueTypeId: 12,
    attachment: { imageUrlList: [], videoUrlList: [] },
    terminalId: 1,
    systemCode: 'zedmo',
  })
  await phone.signIn(lin, '/svcdesk/myOrder/index')
  await phone.card('结算金额不对').click()
  await phone.tap('方案说明')
  await phone.fill({ 描述内容: '金额按合同计算，没有错误' })
  await page.getByRole('switch', { name: '是否申诉' }).click()
  await phone.choose('赵敏（主管）')
  await phone.tap('提交')
  await expect(phone.text('申诉中')).toBeVisible()

  await phone.signIn(cast.supervisor, '/svcdesk/appeal/index')
  await phone.tab('待审批').click()
  await phone.card('结算金额不对').click()
  await phone.tap('审核')
  await phone.tap('确定')
  await phone.expectToast('操作成功')
  await expect(phone.text('申诉完成')).toBeVisible()
  // Asks for appeals by the supervisor's name, but as another person. The total has to be 0, so
  // the name alone must not open them.
  expect((await backend.as(cast.namesake)(appealList, { operatorName: '赵敏', ...firstPage })).total).toBe(0)
  // An array in toMatchObject must also agree in length, so this is the only feedback the reporter
  // has with that status.
  expect((await reporter(getFeedBackList, { status: 3, ...firstPage })).list).toMatchObject([
    { content: '结算金额不对' },
  ])
})

test('a colleague assists while an authorisation runs', async ({ phone, otherPhone }) => {
  spare('restart', 'the way back is longer after one')
  await phone.signIn(lin)
  await phone.openTile('我的工单')
  await phone.tap('我的授权')
  await phone.tap('添加授权')
  await phone.pickDate('开始时间', start)
  // Eight hours after start, written in the format the picker is given.
  await phone.pickDate('结束时间', dayjs(start).add(8, 'hour').format('YYYY-MM-DD HH:mm'))
  await pickColleague(phone, '被授权人')
  await phone.pick('原因', '休假')
  await phone.tap('保存')
  await phone.expectToast('添加成功')

  // A second phone, because lin stays signed in on the first and ends the authorisation while the
  // colleague is looking at the orders.
  const colleague = await otherPhone(wu)
  await colleague.openTile('我的协助工单')
  await expect(colleague.card('无法上高压')).toContainText('超时')
  await phone.button('终止', phone.card(wu.name)).click()
  await phone.tap('同意')
  await phone.expectToast('操作成功！')
  // Going back passes the order list and then the menu, in this order. The const assertion keeps
  // the paths as literal types instead of plain strings.
  for (const below of ['/svcdesk/myOrder/index', '/pages/menu'] as const) {
    await phone.tap('返回')
    await phone.expectPage(below)
  }
  // The colleague's list was loaded while the authorisation ran, so it is loaded again before it
  // can be expected to be empty.
  await colleague.reload()
  await expect(colleague.text('暂无数据')).toBeVisible()
})

test("labels can't be saved over those that haven't loaded", async ({ phone, page, backend }) => {
  spare('double', 'makes a try fail itself')
  spare('once', 'makes a try fail itself')
  const { id } = await orderAbout(backend.as(lin), '无法上高压')
  // Only the labels fail, so the rest of the order loads. The pattern is built from the request's
  // own path and follows it if that changes.
  const labels = `**/${getIssuelabel.path}`
  await page.route(labels, route => route.fulfill({ status: 400, json: {} }))
  await phone.signIn(lin, '/svcdesk/myOrder/details', { id })
  await expect(phone.text('标签加载失败')).toBeVisible()
  await phone.tap('编辑标签')
  await phone.expectToast('网络超时')
  // The editor must not open without the labels: a save from an empty one could drop those the
  // order has.
  await phone.expectPage('/svcdesk/myOrder/details')

  await page.unroute(labels)
  await phone.tap('编辑标签')
  await phone.tap('要求加急')
  await phone.tap('保存')
  await phone.expectToast('保存成功')
  // 车辆停运 was not tapped in this story. It was on the order before and has to survive the save
  // beside the new label.
  expect(await backend.as(lin)(getIssuelabel, { id })).toMatchObject([
    { labelName: '车辆停运' },
    { labelName: '要求加急' },
  ])
})

test("the problem report's department ends with the sign-in", async ({ phone }) => {
  await phone.signIn(lin, '/svcdesk/problem/index')
  await phone.tap(/服务部/)
  await expect(phone.card(lin.name)).toBeVisible()
  // The department chosen by lin must not carry over to the next person.
  await phone.signOut()
  await phone.signIn(wu, '/svcdesk/problem/index')
  // A department's card shows that wu begins with the list of departments, not inside 服务部.
  await expect(phone.card('综合管理部')).toBeVisible()
})

test('an unsent message outlasts a look at the order', async ({ phone, page, backend }) => {
  spare('restart', 'the page begins with its first tab again')
  const { id } = await orderAbout(backend.as(lin), '咨询首保')
  await phone.signIn(lin, '/svcdesk/myOrder/details', { id })
  await phone.tab('沟通反馈').click()
  await page.getByRole('textbox', { name: '描述内容' }).fill('已告知首保里程')
  await phone.tab('基本信息').click()
  // A count of 0 means the button is gone from the document, not merely hidden. So the tab was
  // really left, and the text has to be kept elsewhere until the return.
  await expect(phone.button('发送')).toHaveCount(0)
  await phone.tab('沟通反馈').click()
  await phone.tap('发送')
  await expect(phone.text('已告知首保里程')).toBeVisible()
})
