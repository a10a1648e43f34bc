import { cast, expect, spare, test, type Phone } from '@e2e/support'
import { settling } from '@e2e/tour/sight'

async function expectClear(phone: Phone) {
  const button = phone.button('新建销售单')
  await expect(async () => {
    const own = (await button.boundingBox())!
    expect(own.y + own.height).toBeLessThan(812)
    for (const other of await phone.button(/作废|编辑|去收款/).all()) {
      const box = (await other.boundingBox())!
      expect(box.x + box.width <= own.x || box.y + box.height <= own.y || box.y >= own.y + own.height).toBe(
        true,
      )
    }
  }).toPass()
}

test('a floating button never lies over what can be tapped', async ({ phone, page, clock }) => {
  await phone.signIn(cast.stationManager, '/serviceStation/terminalSales/index')
  const scroller = page.locator('.page-scroll').last()
  for (const top of [0, 60, 120, 180, 240, 1e9]) {
    await scroller.evaluate((part, to) => part.scrollTo(0, to), top)
    await expectClear(phone)
  }

  // The button also keeps clear after a sheet has opened while the list still moved.
  for (const top of [0, 60, 120, 180, 240]) {
    await scroller.evaluate((part, to) => part.scrollTo(0, to), top)
    await phone.button('作废').first().dispatchEvent('click')
    await expect(phone.dialog()).toBeVisible()
    await clock.pass(500)
    await phone.pressBack()
    await expect(phone.dialog()).toBeHidden()
    await expectClear(phone)
  }
})

test('a floating button does not wait for slow rows', async ({ phone, backend }) => {
  spare('lost', 'it looks before the rows are there')
  await backend.rule({ path: 'getCustomerList', delay: 20_000 })
  await phone.signIn(cast.salesperson, '/marketing/crm/client/index')
  await expect(phone.button('新建/获取客户')).toBeInViewport()
})

test('a floating button stays where it is behind a sheet', async ({ phone, page, clock }) => {
  const settled = settling(page)
  await phone.signIn(cast.salesperson, '/marketing/crm/client/index')
  const place = () => page.getByText('新建/获取客户').boundingBox()
  await expect(phone.button('立即拜访').first()).toBeVisible()
  await settled()
  // At some of these positions the floating button has moved up, off a card's button.
  for (const top of [0, 40, 80, 120, 160]) {
    await page
      .locator('.page-scroll')
      .last()
      .evaluate(async (part, to) => {
        if (part.scrollTop === to) return
        const hasScrolled = new Promise(resolve => part.addEventListener('scroll', resolve, { once: true }))
        part.scrollTo(0, to)
        await hasScrolled
      }, top)
    await clock.pass(1000) // the floating button moves soon after a change
    const before = await place()
    await phone.button('立即拜访').first().dispatchEvent('click')
    await expect(phone.dialog('线下拜访')).toBeVisible()
    await clock.pass(1000)
    expect(await place()).toEqual(before)
    await phone.pressBack()
    await expect(phone.dialog()).toBeHidden()
  }
})

test('a floating button stays in reach when a calendar fills a phone on its side', async ({
  phone,
  page,
}) => {
  await page.setViewportSize({ width: 812, height: 375 })
  await phone.signIn(cast.salesperson, '/office/trip/index')
  await phone.tab('行程计划').click()
  await phone.tap('添加')
})
