import type { Locator } from '@playwright/test'
import { expect, test } from '@e2e/support'

test('a chosen tab comes to the middle of its strip, and a tap beside the panel only closes it', async ({
  page,
}) => {
  await page.goto('/#/gallery/index?component=TabStrip&state=grid')
  const middleOf = async (part: Locator) => {
    const { x, width } = (await part.boundingBox())!
    return x + width / 2
  }
  const tab = page.getByRole('tab', { name: '维修待派工' })
  await tab.click()
  const middle = await middleOf(page.getByRole('tablist'))
  await expect.poll(async () => Math.abs((await middleOf(tab)) - middle)).toBeLessThan(2)

  await page.getByRole('button', { name: '展开' }).click()
  await expect(page.getByRole('button', { name: '已完工' })).toBeVisible()
  await page.mouse.click(180, 700)
  await expect(page.getByRole('button', { name: '已完工' })).toBeHidden()
  await expect(tab).toHaveAttribute('aria-selected', 'true')
})
