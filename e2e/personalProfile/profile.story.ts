import { cast, expect, test } from '@e2e/support'

const address = '/marketing/crm/personalProfile/index'

test('the total is the sum that its line shows, and no scores stand under a day that has failed', async ({
  phone,
  backend,
}) => {
  await phone.signIn(cast.salesperson)
  await phone.openTile('个人画像')
  const line = await phone.text(/分 = 结果/).innerText()
  const [total, result, plan, process] = line.match(/[\d.]+/g)!.map(Number)
  expect(total).toBeGreaterThan(0)
  expect(result + plan + process).toBeCloseTo(total)

  await phone.tap(/^结果（50%）/)
  await phone.tap(/^\d+年\d+月\d+日$/)
  await phone.choose('2026年', '11月', '3日')
  await expect(phone.text('台量目标（20%）')).toBeVisible()
  await expect(phone.text('发车数量级（20分）')).toBeHidden()

  await backend.rule({ path: 'quadrantPersonalV4', status: 500, body: {} })
  await phone.tap('2026年11月3日')
  await phone.choose('2026年', '11月', '4日')
  await phone.expectToast('获取接口数据时发生了错误')
  await expect(phone.text(/分 = 结果/)).toBeHidden()
})

test("a colleague's id in the address shows nothing of his", async ({ phone }) => {
  await phone.signIn(cast.salesperson, address, { accountId: cast.secondSalesperson.memberId })
  await phone.expectToast('无权查看该人员的数据')
  await expect(phone.text(/李娜|总分/)).toBeHidden()
})

test('the head of a branch goes from one province to another, and to its manager', async ({ phone }) => {
  await phone.signIn(cast.branchHead, '/marketing/crm/personalProfile/companyProfile')
  await expect(phone.button('华东')).toBeDisabled()
  await phone.tap('浙江省区')
  await phone.choose('江苏省区')
  await phone.tap('杨帆')
  await phone.choose('刘思远')
  await expect(phone.text(/×80% \+ \(辖区平均结果/)).toBeVisible()
})
