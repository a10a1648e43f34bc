import { getSelfBorrowOrders } from '@/api/serviceStation/borrowOrder'
import { cast, expect, orgs, spare, test, type Phone } from '@e2e/support'
import { photo } from '@e2e/support/phone'
import { demoCheckCode } from '@server/serviceStation/checkOrder/cast'

const factoryList = '/serviceStation/newCheckOrder/factoryIndex'
const stationList = '/serviceStation/newCheckOrder/businessIndex'

async function find(phone: Phone, taskCode: string) {
  await phone.search(taskCode)
  await expect(phone.card('单号')).toHaveCount(1)
  return phone.card(taskCode)
}

async function appoint(phone: Phone, button: string) {
  await phone.card(orgs.dealer.name).getByRole('heading').click() // the rest of a card leads to the station's place
  await phone.tap(button)
  await phone.answer('是否确定分配')
  await expect(phone.text('服务预约成功')).toBeVisible()
}

const proofOf = (phone: Phone, part: string) => phone.card(part).getByRole('region', { name: '检查证明照片' })
async function prove(phone: Phone, ...parts: string[]) {
  for (const part of parts) {
    await phone.addFromAlbum(phone.button('添加照片', proofOf(phone, part)))
    await expect(phone.button('照片 1', proofOf(phone, part))).toBeVisible()
  }
}

test('two tasks go to one station, which dispatches one of them', async ({ phone }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  const [first, second] = [demoCheckCode('newAcceptance'), demoCheckCode('secondAcceptance')]
  await phone.signIn(cast.headquarters, factoryList)
  for (const code of [first, second]) await phone.card(code).getByRole('checkbox').click()
  await phone.tap('批量分配 (2)')
  await appoint(phone, '确定服务')
  expect(await phone.stored('submit_params')).toBe('')
  await phone.tap('返回检查单列表')
  await phone.expectPage(factoryList)

  await phone.signIn(cast.stationManager, stationList)
  await expect(phone.card(second)).toContainText('待派工')
  await phone.button('维修派工', phone.card(first)).click()
  await phone.choose('林晓航')
  await phone.expectToast('操作成功')
  await expect(phone.card(first)).toContainText('已派工')
  await expect(phone.button('开始维修检查', phone.card(first))).toHaveCount(0)
  await phone.signIn(cast.serviceAdvisor, stationList)
  await expect(phone.button('开始维修检查', phone.card(first))).toBeVisible()
})

test('an outbound check keeps its photos, and hands a defect to a station', async ({ phone, page }) => {
  spare('restart', 'without an entry, the examiner taps “上传证明” again')
  spare('away', 'the photo that fails goes again by itself when the user is back')
  const id = demoCheckCode('outbound')
  await phone.signIn(cast.headquarters, factoryList)
  await phone.button('开始检查', await find(phone, id)).click()
  await phone.expectPage('/serviceStation/newCheckOrder/outDetail')
  await expect(phone.card('驾驶室')).toBeVisible()
  await phone.tap('开始检查')
  await phone.tap('提交')
  await phone.expectToast('请上传检查证明照片')

  let uploads = 0
  await page.route('**/base/upload', route => (++uploads === 2 ? route.abort() : route.fallback()))
  await phone.addFromAlbum(phone.button('添加照片', proofOf(phone, '驾驶室')), [photo, photo, photo])
  await phone.expectToast('图片上传失败,请稍后再试')
  await phone.pressBack()
  await phone.answer('有未保存的数据，确定返回吗？')
  await phone.expectPage(factoryList)
  await phone.tap('上传证明')
  await expect(proofOf(phone, '驾驶室').locator('img')).toHaveCount(1)
  expect(uploads).toBe(2)

  await prove(phone, '底盘', '动力电池', '随车附件')
  for (const [part, type] of [
    ['驾驶室', '服务站维修'],
    ['底盘', '自行报单维修'],
  ]) {
    await phone.card(part).getByRole('radio', { name: '不合格' }).click()
    await phone.card(part).getByText('维修类型').click()
    await phone.choose(type)
    await phone.card(part).getByPlaceholder('请填写问题描述').fill('有划伤')
  }
  await phone.tap('提交')
  await phone.expectToast('不能同时选择服务站维修和自行报单维修')
  await phone.card('底盘').getByRole('radio', { name: '合格', exact: true }).click()
  await phone.tap('提交')
  await phone.answer('确定要提交检查记录吗？')
  await appoint(phone, '到店维修')
  await phone.signIn(cast.stationManager, stationList)
  await expect(await find(phone, id)).toContainText('维修待派工')
})

test('a pre-delivery check uses up a borrowed part once it has passed', async ({ phone, page, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  const id = demoCheckCode('preDelivery')
  async function held() {
    const orders = await backend.as(cast.serviceAdvisor)(getSelfBorrowOrders, { inputInfo: '' })
    return orders.flatMap(one => one.materialStorehouseInfos).find(one => one.materialName === '雨刮片 A型')!
      .supplierPaperInventory
  }
  const before = await held()
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/newCheckOrder/preDetail', { id, isButton: '1' })
  await phone.tap('开始检查')
  await prove(phone, '驾驶室', '底盘', '动力电池')
  await phone.tick('使用物料', '是')
  await phone.row('借件单').click()
  await phone.tap('全选')
  await phone.tap(/^确认/)
  await page.locator('p', { hasText: '雨刮片 A型' }).filter({ visible: true }).locator('input').fill('1')
  await phone.tap('提交')
  await phone.answer('确定要提交检查记录吗？')
  await expect(phone.text('完工-审批中')).toBeVisible()
  await backend.decide(id)
  await phone.reload()
  await expect(phone.text('已完工')).toBeVisible()
  expect(await held()).toBe(before - 1)
})

test('a quality check goes through the station list to the station that repairs', async ({ phone }) => {
  const taskCode = demoCheckCode('antirust')
  await phone.signIn(cast.engineer, '/serviceStation/checkOrder/detail', { taskCode, ifEdit: 0 })
  await phone.tap('开始检查')
  for (const part of ['驾驶室', '底盘', '动力电池']) {
    await phone
      .card(part)
      .getByRole('radio', { name: part === '底盘' ? '不合格' : '合格', exact: true })
      .click()
    await phone.addFromAlbum(phone.button('添加照片', phone.card(part)))
    await expect(phone.button('照片 1', phone.card(part))).toBeVisible()
  }
  await phone.tap('提交')
  await phone.expectToast('有待检项未选择类型')
  await phone.pick('维修类型', '服务站维修')
  await phone.fill({ 请填写问题描述: '管路渗漏' })
  await phone.tap('提交')
  await phone.expectPage('/serviceStation/station/index')
  await phone.search(orgs.socialStation.name)
  await phone.card(orgs.socialStation.name).click()
  await phone.tap('到店维修')
  await phone.expectToast('提交检查成功')
  await phone.expectPage('/serviceStation/checkOrder/detail')
  await expect(phone.card(taskCode)).toContainText(orgs.socialStation.name)
})

test('the list keeps its rows after a look at a task, and shows what was changed there', async ({
  phone,
  page,
}) => {
  spare('restart', 'the list then shows all checks again')
  const id = demoCheckCode('outbound')
  await phone.signIn(cast.headquarters, factoryList)
  const card = await find(phone, id)
  let loads = 0
  page.on('request', request => request.url().includes('appUseGetList') && loads++)

  await phone.button('开始检查', card).click()
  await expect(phone.card('驾驶室')).toBeVisible()
  await phone.pressBack()
  await phone.expectPage(factoryList)

  await phone.button('开始检查', card).click()
  await expect(phone.card('驾驶室')).toBeVisible()
  await phone.tap('开始检查')
  await phone.expectToast('操作成功')
  await phone.pressBack()
  await expect(phone.button('上传证明', card)).toBeVisible()
  expect(loads).toBe(1)
})
