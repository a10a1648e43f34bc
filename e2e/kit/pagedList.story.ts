import type { Page } from '@playwright/test'
import { cast, expect, spare, test } from '@e2e/support'

const openSample = (page: Page, state: string) =>
  page.goto(`/#/gallery/index?component=PagedList&state=${encodeURIComponent(state)}`)

const customer = (page: Page, number: number) =>
  page.getByRole('heading', { name: new RegExp(` ${number}$`) })

const scrollTo = (page: Page, top: number) =>
  page.locator('.page-scroll').evaluate((scroller, top) => (scroller.scrollTop = top), top)

/** Scrolls to the list's last row, which has this number. Rows far from the screen aren't in the document. */
const scrollDownTo = (page: Page, number: number) =>
  expect(async () => {
    await scrollTo(page, 1e9)
    await expect(customer(page, number)).toBeInViewport({ timeout: 200 })
  }).toPass()

/** Puts more rows before those with which the server answers. */
const addRows = (page: Page, path: RegExp, others: () => object[]) =>
  page.route(path, async route => {
    const headers = { ...route.request().headers(), 'x-whole': 'true' }
    const response = await route.fetch({ headers })
    const answer = await response.json()
    await route.fulfill({ response, json: { ...answer, list: [...others(), ...answer.list] } })
  })

test('a list goes on after a failed page as the user scrolls on, and is found again behind a detail page', async ({
  page,
}) => {
  await openSample(page, 'second page failed once')
  await expect(customer(page, 1)).toBeVisible()
  await expect(async () => {
    await scrollTo(page, 1e9)
    expect(await page.evaluate('remote.toasts')).toEqual(['服务器开小差了，请稍后再试'])
  }).toPass()
  await expect(async () => {
    await scrollTo(page, 0)
    await scrollTo(page, 1e9)
    await expect(page.getByRole('heading', { name: / [3-6]\d$/ }).first()).toBeAttached({ timeout: 200 })
  }).toPass()
  await scrollDownTo(page, 65)
  await customer(page, 65).click()
  await expect(page).toHaveURL(/FormRow/)
  await page.goBack()
  await expect(customer(page, 65)).toBeInViewport()

  const search = page.getByPlaceholder('客户名称')
  await search.fill('泰田物流 8')
  await search.press('Enter')
  await expect(page.getByRole('article')).toHaveCount(1)
  await search.fill('nobody')
  await search.press('Enter')
  await expect(page.getByText('暂无客户')).toBeVisible()
})

test('of 2,000 rows only those near the screen are in the document', async ({ page }) => {
  await openSample(page, '2,000 rows at once')
  await expect(customer(page, 1)).toBeVisible()
  await scrollDownTo(page, 2000)
  expect(await page.getByRole('article').count()).toBeLessThan(40)
})

test('a sheet keeps its text though other rows have pushed its own far down', async ({
  phone,
  page,
  backend,
}) => {
  let others: object[] = []
  await addRows(page, /appointmentorderListFactory/, () => others)
  await phone.signIn(cast.headquarters, '/svcdesk/reservation/index')
  await phone.button('取消预约单').first().click()
  await phone.fill({ 请填写异常完工原因: '客户改约' })
  others = Array.from({ length: 20 }, (_, index) => ({ id: -1 - index, orderNo: `新预约${index}` }))
  await backend.rule({ path: 'updateAppointment', status: 400, body: { message: '请稍后再试' } })
  await phone.tap('确定')
  await expect(page.locator('article', { hasText: '新预约0' })).toBeAttached()
  await page.waitForTimeout(500) // time in which the sheet could wrongly close
  await expect(phone.field('请填写异常完工原因')).toHaveValue('客户改约')
})

test('whoever comes back to a list goes on at the same row, though colleagues have added others above', async ({
  phone,
  page,
}) => {
  spare('once', 'it goes back while a page is still loading')
  let others: object[] = []
  await addRows(page, /getCustomerList$/, () => others)
  await phone.signIn(cast.salesperson, '/marketing/crm/client/index')
  const cards = page.getByRole('article')
  await expect(cards.first()).toBeVisible()
  await scrollTo(page, 2000)
  const card = phone.card(await cards.nth(8).getByRole('heading').innerText())
  await card.scrollIntoViewIfNeeded()
  const before = (await card.boundingBox())!

  await card.click()
  await phone.expectPage('/marketing/crm/client/customDetail')
  others = Array.from({ length: 4 }, (_, index) => ({ id: -1 - index, name: `新客户${index}` }))
  const loaded = page.waitForResponse(/getCustomerList$/)
  await page.goBack()
  await loaded
  await page.waitForTimeout(500) // time in which the list could wrongly move
  const after = (await card.boundingBox())!
  expect(Math.abs(after.y - before.y)).toBeLessThan(2)
  await scrollTo(page, 0)
  await expect(phone.card('新客户0')).toBeVisible()
})

test('beside another app, a list has the low screen for its rows', async ({ phone, page }) => {
  await page.setViewportSize({ width: 375, height: 320 })
  await phone.signIn(cast.serviceAdvisor, '/serviceStation/borrowOrder/index')
  await expect(page.getByRole('article').first()).toBeVisible()
  await scrollTo(page, 400)
  await expect(page.getByRole('searchbox')).not.toBeInViewport()
  await page.getByRole('searchbox').focus()
  await expect(page.getByRole('searchbox')).toBeInViewport()
  // The tap takes the focus from the search box, and must still hit the tab.
  await phone.tab('草稿').click()
  await expect(phone.tab('草稿')).toHaveAttribute('aria-selected', 'true')
})

test("a form's 保存 stays in sight above the keyboard of a small phone", async ({ phone, page }) => {
  await page.setViewportSize({ width: 360, height: 350 })
  await phone.signIn(cast.salesperson, '/marketing/crm/returnToCompanyInspection/applicationForm/index', {
    type: 'add',
  })
  await expect(phone.row('来访公司').first()).toBeVisible()
  await scrollTo(page, 400)
  await expect(phone.button('保存')).toBeInViewport()
})
