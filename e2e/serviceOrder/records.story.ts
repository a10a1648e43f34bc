import dayjs from 'dayjs'
import { cast, expect, spare, start, test } from '@e2e/support'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'

test('an outing is rejected, edited, and agreed to', async ({ phone, otherPhone }) => {
  await phone.signIn(cast.engineer, '/serviceStation/serviceOrder/franchiseDetail', {
    id: demoOrderId('rescueArrived'),
  })
  async function commit(toast: string) {
    await phone.tap('提交审批')
    await phone.answer('确定提交审批吗？')
    await phone.expectToast(toast)
  }
  await phone.tap('外出申请')
  await phone.fill({ 请输入外出单程里程数: '77.5' })
  await commit('请输入原因')
  await phone.fill({ 请输入原因: '车辆抛锚' })
  await commit('提交审批成功')

  const factory = await otherPhone(cast.headquarters)
  async function decide(outcome: string) {
    await factory.openTile('服务申请')
    await factory.button('审批', factory.card('77.5')).click()
    await factory.page.getByRole('radio', { name: outcome }).click()
    await factory.tap('确定')
    await factory.expectToast('审批成功')
  }
  await decide('驳回')
  await phone.openTile('服务申请')
  await phone.button('编辑', phone.card('77.5')).click()
  await phone.fill({ 请输入原因: '车辆抛锚，无法拖行' })
  await commit('提交审批成功')
  await decide('同意')
  await phone.openTile('服务申请')
  await expect(phone.card('77.5')).toContainText('已完成')
})

test('the form of an outing keeps what is unsaved, and else follows a later change', async ({
  phone,
  page,
}) => {
  spare('once', 'it goes back while a page is still loading')
  spare('restart', 'goes back to the form, which a phone that has ended the app no longer has')
  const reason = page.getByRole('textbox', { name: '原因' })
  async function save(text: string) {
    await reason.fill(text)
    await phone.tap('保存')
    await expect(phone.button('编辑')).toBeVisible()
  }
  await phone.signIn(cast.engineer, '/serviceStation/serviceApply/detail', {
    workOrderId: demoOrderId('rescueArrived'),
  })
  await reason.fill('车辆')
  await phone.tap('查看工单')
  await phone.expectPage('/serviceStation/serviceOrder/franchiseDetail')
  await phone.pressBack()
  await expect(reason).toHaveValue('车辆')

  await save('车辆抛锚')
  await phone.tap('编辑')
  await save('无法拖行')
  for (const button of ['保存', '编辑', '保存']) {
    await phone.pressBack()
    await expect(phone.button(button)).toBeVisible()
  }
  await expect(reason).toHaveValue('无法拖行')
})

test('the factory agrees to an abnormal finish on the order itself', async ({ phone, page }) => {
  test.skip(Boolean(process.env.KORVEL_PLAIN), 'plain servers name no approval with an order')
  await phone.signIn(cast.headquarters, '/serviceStation/serviceOrder/factoryDetail', {
    id: demoOrderId('abnormalInReview'),
  })
  await phone.tap('提交审批')
  await phone.expectToast('审批通过')
  await expect(page.getByText('异常完工', { exact: true })).toBeVisible()
  await expect(phone.button('提交审批')).toHaveCount(0)
})

test('an accident truck is entered, and another is handed over', async ({ phone, page }) => {
  spare('lost', 'the second try is told that the truck has moved on')
  const vin = 'LKVTR6E40T1007101'
  const past = dayjs(start).subtract(2, 'hour').format('YYYY-MM-DD HH:mm')
  await phone.signIn(cast.engineer)
  await phone.openTile('事故车管理')
  await phone.tap('新建')
  await phone.fill({ 请输入车架号: vin, 请输入事故原因: '追尾', 请输入事故描述: '保险杠损坏' })
  await phone.tap('保存')
  await phone.expectToast('请选择事故发生时间')
  await phone.pickDate('事故发生时间', past)
  await phone.pick('事故类型', '碰撞')
  await phone.pick('事故等级', '一般故障')
  await phone.pick('责任工程师', cast.engineer.name)
  await phone.pick('客户名称', '恒达物流')
  await phone.tap('保存')
  await phone.tab('进行中').click()
  await expect(phone.card(vin)).toContainText('信息收集')

  await phone.card('质检交车').click()
  await phone.tap('编辑')
  await phone.fill({ 请输入进展描述: '已交车' })
  await phone.pickDate('完成时间', past)
  await phone.tap('保存')
  await phone.expectToast('修复后照片不能为空')
  await phone.button('添加照片', page.getByRole('region', { name: '修复后照片' })).click()
  await phone.addPhoto(page.getByRole('menuitem', { name: '从相册选择' }))
  await phone.tap('保存')
  await phone.expectToast('保存成功')
  await phone.tab('已完结').click()
  await phone.card('LKVTR6E40T1007117').click()
  await expect(phone.text('质检交车已完成：已交车')).toBeVisible()
  await expect(phone.button('编辑')).toHaveCount(0)
})

test('the way back from a saved accident truck leads through no form', async ({ phone }) => {
  spare('restart', 'the way back is longer after one')
  await phone.signIn(cast.engineer)
  await phone.openTile('事故车管理')
  await phone.card('信息收集').first().click()
  await phone.tap('编辑')
  await phone.fill({ 请输入进展描述: '已到场拍照' })
  await phone.tap('保存')
  await expect(phone.tab('进行中')).toBeVisible()
  await phone.pressBack()
  await expect(phone.button(/事故车管理$/).first()).toBeVisible()
})

test('a part is entered by its serial number, and deleted', async ({ phone, page }) => {
  spare('restart', 'a number is typed again')
  await phone.signIn(cast.engineer)
  await phone.openTile('维修换件')
  const order = () => page.getByRole('article').filter({ hasText: '已派工' }).first()
  await phone.button('换件扫码', order()).click()
  await phone.fill({ '请扫描或录入S/N': 'SN20260003' })
  await phone.tap('确定')
  await page.getByRole('radio').nth(1).click()
  await phone.tap('确定')
  await phone.expectToast('操作成功')

  await phone.pressBack()
  await order().getByRole('heading').click()
  const row = page.getByRole('row', { name: 'SN20260003' })
  await expect(row).toContainText('前制动片 C型')
  await row.getByRole('checkbox').click()
  await phone.tap('删除')
  await phone.expectToast('删除成功')
  await expect(row).toHaveCount(0)
})
