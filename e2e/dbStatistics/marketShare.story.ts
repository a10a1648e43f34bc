/*
 * Checks which filters the market share pages apply, and when. Two of the tests watch the requests
 * to `getCrawList`, because the posted body shows which filters really went out, whatever the form
 * displays. The last one moves the clock to see which day a link opens with.
 */
import { cast, expect, spare, test } from '@e2e/support'
import { salesCast } from '@server/marketing/cast'

test('a salesman compares within his own cities, and a reset keeps his branch and region', async ({
  phone,
  page,
}) => {
  await phone.signIn(cast.salesperson)
  await phone.openTile('北斗数据')
  await expect(phone.text('2026 全年')).toBeVisible()
  await expect(phone.button('所有分公司')).toBeDisabled()
  await phone.tap('全月')
  await phone.expectToast('请先选择月份')

  await phone.tap('所有市区')
  await expect(phone.dialog()).toContainText('舟山市')
  await expect(phone.dialog()).not.toContainText('绍兴市')
  await phone.choose('宁波市')
  await expect(phone.text(/占宁波市销量的/)).toBeVisible()

  await phone.tap('数据明细')
  await expect(phone.card('市：宁波市').first()).toBeVisible()
  await phone.tap('筛选')
  // The wait starts before the tap and is awaited after it. Started later, it could miss a quick
  // request; awaited here, it would block the tap.
  const request = page.waitForRequest(/getCrawList/)
  await phone.tap('重置')
  // The reset must still send the salesman's own branch and region, 301 and 302.
  expect((await request).postDataJSON()).toMatchObject({
    companyId: '301',
    deptId: '302',
    cityCode: '',
    fuelType: '',
  })
  await phone.tap('筛选')
  // The pattern also fixes the order: branch, then region, then the prompt that shows the city is
  // open again.
  await expect(phone.dialog()).toContainText(/华东分公司.*浙江省区.*请选择市/)
})

test('what is typed or chosen but not searched leaves the further pages alone', async ({ phone, page }) => {
  spare('once', 'the first page that loads again takes what is entered by then')
  await phone.signIn(salesCast.administrator, '/marketing/crm/dbStatistics/detail')
  await phone.tap('筛选')
  await page.getByPlaceholder('请输入厂家名称').fill('远驰')
  await phone.tap('请选择分公司')
  await phone.choose('华北分公司')
  await phone.tap('关闭')
  // The first page must have arrived before the next request is watched, or that first load could
  // be taken for the further one.
  await expect(phone.card('客户名').first()).toBeVisible()
  const next = page.waitForRequest(/getCrawList/)
  // Scrolling the last box to its end is what calls for page 2.
  await page
    .locator('.page-scroll')
    .last()
    .evaluate(box => box.scrollTo(0, box.scrollHeight))
  expect((await next).postDataJSON()).toMatchObject({ pageNum: 2, enterprise: '', companyId: '' })

  // Nothing is entered a second time: the confirmation applies what was typed and chosen before
  // the filter was closed.
  await phone.tap('筛选')
  await phone.tap('确定')
  await expect(phone.card('客户名').first()).toContainText(/厂家名：远驰.*省：河北省/)
})

test("on 2 January the chat platform's link shows the old year's day", async ({ phone, clock }) => {
  // The clock is set before the page opens, so the page works out its day from it. On 2 January
  // 2027 it shows 30 December 2026, three days back and across the turn of the year.
  await clock.set('2027-01-02 10:00')
  await phone.signIn(salesCast.administrator, '/marketing/crm/dbStatistics/index', { from: 'feishu' })
  await expect(phone.text('2026年 12月30日')).toBeVisible()
  await expect(phone.text('单日数据')).toBeVisible()
})
