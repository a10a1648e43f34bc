import { cast, expect, spare, test } from '@e2e/support'

test('the head of a branch reads its briefing, its ranking and its trend', async ({ phone, page }) => {
  await phone.signIn(cast.branchHead)
  await phone.openTile('分公司简报')
  await expect(phone.button('华东分公司')).toBeDisabled()
  const funnel = await page.getByRole('group', { name: '签单' }).getByRole('heading').innerText()
  const signed = /(\d+)台/.exec(funnel)![1]
  expect(Number(signed)).toBeGreaterThan(0)

  await expect(phone.text('加载中')).toHaveCount(0)
  const asked: string[] = []
  page.on('request', request => asked.push(request.url()))
  await phone.tap('考勤榜')
  await phone.expectPage('/marketing/crm/briefing/info')
  expect(asked.join(), 'the first touch loads nothing anew').not.toContain('getFunnelData')
  await expect(phone.button('华东分公司')).toBeDisabled()
  await phone.tap('尾页')
  await expect(page.getByRole('cell').first()).toHaveText('11')
  await phone.tap('发车数排序')
  const cells = page.getByRole('cell')
  await expect(cells.first()).toHaveText('1')
  await cells.last().scrollIntoViewIfNeeded()
  await expect(page.getByRole('rowheader').first(), 'whose figures these are').toBeInViewport()

  await phone.tap('返回')
  await phone.tap('查看趋势')
  await phone.tap('签单趋势')
  await expect(phone.text(`当月累计已签单${signed}台`)).toBeVisible()
})

test('the trend opens at the chosen day, and not at the beginning of the month', async ({ phone, page }) => {
  await phone.signIn(cast.branchHead, '/marketing/crm/briefing/trend', { endDateStr: '2026-11-20' })
  const chart = page.getByRole('group', { name: '每日趋势' })
  const daysUpToEdge = () =>
    chart.evaluate(one => Math.floor((31 * (one.scrollLeft + one.clientWidth)) / one.scrollWidth))
  await expect.poll(daysUpToEdge).toBe(20)
})

test('a list that has failed says so, and comes with another try', async ({ phone, backend }) => {
  spare('once', 'it fails a load by itself')
  await backend.rule({ path: 'simpleReport', status: 500, body: {}, times: 1 })
  await phone.signIn(cast.branchHead, '/marketing/crm/briefing/companyBriefing')
  await expect(phone.text('加载失败')).toBeVisible()
  await phone.tap('重试')
  await expect(phone.text(/星期. 工作日/)).toBeVisible()
})

test("another branch's id in the address brings none of its rows", async ({ phone, page }) => {
  await phone.signIn(cast.branchHead, '/marketing/crm/briefing/info', { companyId: 306, companyDisabled: 0 })
  await phone.expectToast('无权查看该区域的数据')
  await expect(phone.text('加载失败')).toBeVisible()
  await expect(page.getByRole('cell')).toHaveCount(0)
})

test('nothing loads without the lock, and a fixed province outlasts the choice of a company', async ({
  phone,
  backend,
}) => {
  spare('once', 'it fails a load by itself')
  await backend.rule({ path: 'allDept', status: 500, body: {}, times: 1 })
  await phone.signIn(cast.provinceManager, '/marketing/crm/briefing/provinceBriefing')
  await phone.expectToast('网络超时')
  await expect(phone.text(/全国|销售漏斗/)).toBeHidden()

  await phone.tap(/重试|重新加载/)
  await phone.tap('全国')
  await phone.choose('华东分公司')
  await expect(phone.button('浙江省区')).toBeDisabled()
})
