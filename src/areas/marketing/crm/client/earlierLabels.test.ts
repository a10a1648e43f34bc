/*
 * Mounts two customer pages against the test server and changes the stored customer while they are
 * open. Chosen labels reach a page through the shared results, and `switchApps` makes it take up
 * what has changed since it was mounted. The saving tests then read the customer back from the
 * server's data, so they judge what was stored and not what is displayed.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { demoCustomerId } from '@/api/earlierCustomers'
import { results } from '@/features/customerBook/results'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { labelGroups } from '@server/marketing/dictionaries'
import { salesMarket } from '@server/marketing/salesCustomers'
import { signInAs } from '@server/testing'
import detail from './detail.vue'
import newDetail from './newDetail.vue'

/**
 * The first group must hold at least three labels, since the tests read `labelName` from each of
 * them.
 */
const [first, second, third] = labelGroups[0].childLabel

/** The two earlier pages of a customer, with the buttons that begin and end an edit. */
const pages = [
  ['a customer', detail, '编辑', '提交'],
  ['a customer in stages', newDetail, '', '保存'],
] as const

test.each(pages)('%s keeps the label that a colleague has added meanwhile', async (_, view, edit, save) => {
  await signInAs(cast.salesperson)
  const labels = () => salesMarket.customers.get(demoCustomerId)!.labels?.map(one => one.labelName)
  salesMarket.customers.update(demoCustomerId, { labels: [first] })
  const page = await mountPage(view, { id: String(demoCustomerId) })
  await flushPromises()
  if (edit) await page.tap(edit)
  results.customerExistenceIdArr.set([first, second])
  await switchApps()
  // Comes after the return to the page, which could otherwise load the third label itself. The
  // page knows first and second, the server first and third, and saving must end with all three.
  salesMarket.customers.update(demoCustomerId, { labels: [first, third] })
  await page.tap(save)
  await page.shows('保存成功')
  expect(labels()).toEqual(expect.arrayContaining([first, second, third].map(one => one.labelName)))
})

test.each(pages)(
  '%s gets the chosen label, though the phone has ended the app meanwhile',
  async (_, view, edit, save) => {
    await signInAs(cast.salesperson)
    // Set before mounting, so the choice is already waiting when the page starts.
    results.customerExistenceIdArr.set([second])
    const page = await mountPage(view, { id: String(demoCustomerId) })
    await flushPromises()
    if (edit) await page.tap(edit)
    await page.tap(save)
    await page.shows('保存成功')
    // An array in `toMatchObject` must agree in length too, so the chosen label has to be the only
    // one left.
    expect(salesMarket.customers.get(demoCustomerId)!.labels).toMatchObject([second])
  },
)

test.each(pages)(
  '%s shows the name that a colleague has corrected when the user is back',
  async (_, view) => {
    await signInAs(cast.salesperson)
    const page = await mountPage(view, { id: String(demoCustomerId) })
    await flushPromises()
    salesMarket.customers.update(demoCustomerId, { name: '岚川新港物流有限公司' })
    await switchApps()
    await page.shows('岚川新港物流有限公司')
  },
)
