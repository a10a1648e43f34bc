import { expect, test } from '@e2e/support'
import { salesCast } from '@server/marketing/cast'

const address = '/marketing/crm/salesAnalysis/index'

test('the breakdown follows its switch and its company', async ({ phone, page }) => {
  await phone.signIn(salesCast.administrator)
  await phone.openTile('销售分析')
  const chart = page.locator('.card', { hasText: '年度销量' }).locator('.chart')
  await phone.tap('五大场景')
  await expect(chart).toHaveAccessibleName(/钢铁/)
  await phone.tap('分类')
  await expect(chart).toHaveAccessibleName(/^新购.*复购.*反转/)

  await phone.tap('表格')
  await expect(page.getByRole('columnheader')).toHaveText(['分公司', '新购', '复购', '反转'])
  await phone.button('全国').nth(1).click()
  await phone.choose('华东分公司')
  await expect(page.locator('tr > :first-child')).toHaveText(['省区', '浙江省区', '江苏省区', '直属'])
})

test('with a line hidden, the total is the sum of the others', async ({ phone, page }) => {
  await phone.signIn(salesCast.administrator, address)
  await phone.tap('月')
  const chart = page.locator('.card', { hasText: '销量趋势' }).locator('.chart')
  await chart.locator('canvas').waitFor()
  const { width } = (await chart.boundingBox())!
  /** The last month's figures: those of the visible lines, then the total. */
  async function figures() {
    await chart.click({ position: { x: width - 48, y: 150 } })
    return [...(await chart.innerText()).matchAll(/(?:[avp]|合计)\s*(\d+)/g)].map(([, count]) =>
      Number(count),
    )
  }

  await expect.poll(figures).toHaveLength(4)
  const [a, v, p, total] = await figures()
  expect(v).toBeGreaterThan(0)
  expect(total).toBe(a + v + p)
  await chart.click({ position: { x: width / 2, y: 10 } })
  await expect.poll(figures).toEqual([a, p, a + p])

  // After another load the total counts all lines again, and the hidden line stays hidden.
  for (const unit of ['日', '月']) await phone.tap(unit)
  await expect.poll(figures).toEqual([a, p, total])
})

test('a column that the user hides stays hidden for another branch', async ({ phone, page }) => {
  await phone.signIn(salesCast.administrator, address)
  const chart = page.locator('.card', { hasText: '年度销量' }).locator('.chart')
  await chart.locator('canvas').waitFor()
  const { width } = (await chart.boundingBox())!
  const tap = (y: number) => chart.click({ position: { x: width / 2, y } })
  /** The names that the chart shows for a tapped bar. */
  async function columns() {
    await tap(80)
    return (await chart.innerText()).match(/新购|复购|反转/g)
  }

  await expect.poll(columns).toEqual(['新购', '复购', '反转'])
  await tap(8)
  await expect.poll(columns).toEqual(['新购', '反转'])
  await phone.button('全国').nth(1).click()
  await phone.choose('华东分公司')
  await expect.poll(columns).toEqual(['新购', '反转'])
})
