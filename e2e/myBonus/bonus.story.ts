import { cast, expect, test } from '@e2e/support'

test('a page of contracts that has failed comes with the next scroll, and none twice', async ({
  phone,
  page,
  backend,
}) => {
  const seen = new Set<string>()
  /** Cards far from the screen leave the document, so they are noted on the way. */
  async function scrollOn() {
    const numbers = await phone
      .card('HT')
      .getByRole('heading')
      .evaluateAll(headings => {
        headings.at(-1)?.scrollIntoView() // no further, so that none is passed unseen
        return headings.map(one => one.textContent!.trim())
      })
    expect(new Set(numbers).size).toBe(numbers.length)
    for (const number of numbers) seen.add(number)
  }

  await phone.signIn(cast.salesperson)
  await phone.openTile('我的提奖')
  await phone.card('HT').first().hover()
  await backend.rule({ path: 'queryAwardList', status: 500, body: {}, times: 1 })
  while (seen.size < 10) await scrollOn()
  await page.mouse.wheel(0, 300)
  await phone.expectToast('请求失败')

  await page.mouse.wheel(0, -600)
  await expect(phone.text('加载失败')).not.toBeInViewport()
  await expect.poll(() => scrollOn().then(() => seen.size), { intervals: [100], timeout: 30_000 }).toBe(25)
  await phone.card([...seen].at(-1)!).click()
  await phone.expectPage('/marketing/crm/myBonus/detail')
  await expect(phone.text('订单明细')).toBeVisible()
})

test('an expense type narrows the movements of the pool', async ({ phone }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/myBonus/index')
  await phone.tap('我的费用池')
  await expect(phone.card('费用池调整').first()).toBeVisible()
  await phone.tap('请选择类型')
  await phone.choose('差旅')
  await expect(phone.card('费用池扣费')).toHaveCount(3)
  await expect(phone.card(/费用池调整|差旅：0/)).toHaveCount(0)
})
