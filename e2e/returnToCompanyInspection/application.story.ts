import { listBackCompanyInspection, visitorList } from '@/api/marketing/returnToCompanyInspection'
import { cast, expect, spare, test, today } from '@e2e/support'

const root = '/marketing/crm/returnToCompanyInspection'
const firstRows = { inspectionNo: '', type: 1, pageNum: 1, pageSize: 10 }

test('a factory visit is applied for, approved and copied', async ({ phone, page, backend }) => {
  spare('once', 'a grading that fails says nothing, and its company is chosen by then')
  spare('lost', 'the next step asks before it saves again')
  test.slow()
  const chen = backend.as(cast.salesperson)
  const [{ customerName, contactInfos }] = (await chen(visitorList, { name: '', pageNum: 1, pageSize: 1 }))
    .list
  async function mark(answers: Record<string, string>) {
    for (const [label, name] of Object.entries(answers)) await phone.tick(label, name)
  }

  await phone.signIn(cast.salesperson, `${root}/index`)
  await phone.tap('新增')
  await phone.pick('来访公司', customerName)
  await phone.fill({ 意向购车台数: '0030' })
  await expect(phone.row('接待级别')).toContainText('V1')
  await phone.tap('+增加来访公司')
  await phone.row('来访公司2').click()
  await phone.dialog().getByRole('option', { name: customerName }).first().click()
  await phone.expectToast('该公司已添加')
  await phone.tap('关闭')
  await phone.tap('删除')
  await phone.answer('确定要删除该来访公司吗？')
  await phone.fill({ '来访背景/考察目的': '看换电', 来访公司信息补充: '港口运输', 申请陪同领导: '王海涛' })
  for (const label of ['抵达时间', '返程时间']) await phone.pickDate(label, today)
  await phone.tap('下一步')

  await phone.field('姓名').click()
  await page.getByRole('option', { name: contactInfos[0].name }).first().click()
  await phone.fill({ 联系电话: '12345678901', 职务: '总经理' })
  await phone.tap('下一步')
  await phone.expectToast('第1位来访人员的联系电话格式错误')
  await phone.fill({ 联系电话: '13912345678' })
  await mark({ 性别: '女' })
  await phone.row('决策类型').click()
  await phone.tap('新增决策类型')
  await phone.fill({ 请输入决策类型名称: '股东' })
  await phone.tap('选择')
  await phone.tap('下一步')

  await phone.pickDate('到达时间', today)
  await phone.pick('到达站点', '高铁')
  await mark({
    时间段: '上午',
    是否预订酒店: '否',
    酒店其他说明: '当天返程',
    是否安排外部餐厅: '是',
    是否园区用餐: '否',
    是否参观: '否',
    是否座谈交流: '否',
    后续行程: '返程',
  })
  for (const meal of ['午宴', '晚宴']) {
    await page.getByRole('checkbox', { name: meal }).click()
    await phone.pickDate(`${meal}时间`, today)
    await phone.pick(`${meal}餐厅`, '望湖楼')
  }
  const picked = {
    园区用餐其他说明: '自行安排',
    参观其他说明: '仅旅游',
    座谈交流其他说明: '仅旅游',
    交通方式: '高铁',
  }
  for (const [label, entry] of Object.entries(picked)) await phone.pick(label, entry)
  await phone.tap('下一步')

  await phone.tap('提交审批')
  await phone.expectToast('请至少填写一项预算金额')
  await phone.fill({ 酒店预算: '01234.567' })
  await expect(phone.field('酒店预算')).toHaveValue('1234.56')
  await phone.tap('提交审批')
  await phone.answer('确定要提交该申请单吗？')
  await phone.expectToast('提交成功')
  const [{ inspectionNo }] = (await chen(listBackCompanyInspection, firstRows)).list
  await expect(phone.card(inspectionNo)).toContainText('待审批')

  await backend.decide(inspectionNo)
  await phone.search(inspectionNo)
  await phone.card('已通过').filter({ hasText: inspectionNo }).click()
  await expect(phone.text('午宴、晚宴')).toBeVisible()
  await expect(page.getByRole('row', { name: '酒店 1,234.56 134.56 1,234.56' })).toBeVisible()
  await phone.pressBack()

  const before = await chen(listBackCompanyInspection, firstRows)
  await phone.button('复制', phone.card(inspectionNo)).click()
  await phone.expectToast('复制成功')
  await phone.expectPage(`${root}/applicationForm/index`)
  const [copy, original] = (await chen(listBackCompanyInspection, firstRows)).list
  expect(copy).toMatchObject({ status: '100', totalBudget: 1234.56 })
  expect(original).toEqual(before.list[0])
  expect(before.total).toBe(13)
})

test("visitors follow a typed company's corrected name", async ({ phone }) => {
  await phone.signIn(cast.salesperson, `${root}/applicationForm/index`, { type: 'add' })
  await phone.tick('来访类型', '考察类')
  await phone.pick('接待费定级类型', '政府单位')
  for (const name of ['市交通句', '', '市交通局']) await phone.fill({ 请输入来访公司名称: name })
  await phone.pick('政府单位', '厅局级')
  await expect(phone.row('接待级别')).toContainText('V1')
  await phone.fill({
    请输入来访公司名称: '省交通厅',
    '来访背景/考察目的': '调研',
    来访公司信息补充: '无',
    申请陪同领导: '王海涛',
  })
  for (const label of ['抵达时间', '返程时间']) await phone.pickDate(label, today)
  await phone.tap('下一步')
  await expect(phone.row('所属公司')).toContainText('省交通厅')
})

test('feedback is stored, and shown again', async ({ phone, page, backend }) => {
  const id = (await backend.as(cast.salesperson)(listBackCompanyInspection, firstRows)).list[3].orderNo
  await phone.signIn(cast.salesperson, `${root}/applicationForm/feedback`, { id })
  await phone.tap('确认保存')
  await phone.expectToast('请回答第1题')
  for (const answer of await page.getByRole('radio', { name: '不满意' }).all()) await answer.click()
  await phone.tap('确认保存')
  await phone.expectToast('保存成功')
  await phone.expectPage(`${root}/index`)
  await phone.open(`${root}/applicationForm/feedback`, { id, detail: '1' })
  await expect(page.getByRole('radio', { name: '不满意', checked: true, disabled: true })).toHaveCount(8)
})
