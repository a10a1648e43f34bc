/*
 * Checks the work log form, its details page and the list as a salesperson. The sign-in happens
 * before each test, so a page can be mounted at once. Where stored logs matter,
 * person(cast.salesperson) calls the API as the same user, to find a log, prepare one or compare
 * what was saved.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { addWorkLog, workLogItem, workLogList } from '@/api/marketing/dailyWork'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { person, signInAs } from '@server/testing'
import WorkLogs from './index.vue'
import Details from './details.vue'
import WorkLogForm from './WorkLogForm.vue'

beforeEach(() => signInAs(cast.salesperson))

test('the arrow of the title bar asks before it drops what was typed, and then leads to the list', async () => {
  const page = await mountPage(WorkLogForm)
  await page.get('textarea').setValue('整理客户资料')
  const goBack = () => page.get('[aria-label=返回]').trigger('click')
  await goBack()
  await flushPromises()
  expect(page.text()).toContain('有未保存的数据')
  await page.tap('确定')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/marketing/crm/workLog/index')
})

test('a look at the hours of a past day leaves them as they are', async () => {
  const me = person(cast.salesperson)
  const [{ id, dateBegin, dateEnd }] = (await me(workLogList, { pageNum: 1, pageSize: 5 })).list
  const page = await mountPage(Details, { id: String(id) })
  for (const label of ['开始时间', '结束时间']) {
    // Opens and confirms each time without changing it. A sheet that put the present day into just
    // one of the two would make the log span several days, which is what the message checked below
    // is about.
    await page.row(label).trigger('click')
    await page.tap('确定')
  }
  expect(page.text()).not.toContain('日志不能跨天')
  await page.tap('保存')
  expect(await me(workLogItem, { id })).toMatchObject({ dateBegin, dateEnd })
})

test('of a long log the list shows how it begins', async () => {
  // Seven characters repeated 70 times make a log of 490 characters.
  const content = '参加省区周会。'.repeat(70)
  const me = person(cast.salesperson)
  const [{ id }] = (await me(workLogList, { pageNum: 1, pageSize: 1 })).list
  // A stored log serves as the pattern, so the new one has its other fields filled and differs
  // only in content.
  await me(addWorkLog, { ...(await me(workLogItem, { id })), content })
  const page = await mountPage(WorkLogs)
  // The element must still hold the whole text: the shortening is left to the ellipsis class, and
  // the string itself is not cut.
  expect(page.card(content).get('[class*=ellipsis]').text()).toBe(content)
})
