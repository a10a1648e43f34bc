/*
 * Sends a summary from one user to another by its copied link, then checks that the receiver sees
 * just that one first and more of the sender's after tapping the name.
 */
import { cast, expect, test } from '@e2e/support'

test("a follower finds the day's summary behind the link that a user sends", async ({
  phone,
  page,
  context,
}) => {
  // Without these rights the page could not write the link, nor the test read it back.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await phone.signIn(cast.serviceAdvisor, '/pages/work-summary/my-summary')
  const summary = page.getByRole('article').nth(1)
  const title = (await summary.getByRole('heading').first().textContent())!.trim()
  await summary.getByRole('button', { name: '复制外链' }).click()
  await phone.expectToast('复制成功')
  const link = await page.evaluate(() => navigator.clipboard.readText())

  await phone.signIn(cast.supervisor)
  await page.goto(link)
  // One article proves that the link leads to a single summary, not to a list.
  await expect(page.getByRole('article')).toHaveCount(1)
  await expect(page.getByRole('article')).toContainText(`【林晓航】${title}`)

  await page.getByRole('button', { name: '林晓航' }).click()
  await expect(page.getByRole('article').nth(1)).toBeVisible()
})
