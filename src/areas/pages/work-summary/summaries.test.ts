/*
 * Tests the two summary pages, the calls they rest on and the text made for copying. Most tests
 * mount a page as a station manager, act on it as a user would and poll until the titles have
 * caught up with the answers. Others change the simulated server's records, hold back or break its
 * answers, or record the requests, and then look at what the page or the API call makes of that.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { at, cast, orgs } from '@server/core/cast'
import { members } from '@server/core/people'
import { tripMatters } from '@server/office/trip/records'
import { breakDown, intercept, signInAs } from '@server/testing'
import { tripStatus } from '@/api/office/trip'
import { getFollowerList, getMyTripSummaryList, type TripSummary } from '@/api/office/tripSummary'
import { useUserStore } from '@/store/modules/user'
import { mountPage, type Page } from '@/testing/page'
import AttentionSummary from './attention-summary.vue'
import { textOf } from './summaryText'
import MySummary from './my-summary.vue'

// In a small organisation, whose lists are short.
beforeEach(() => signInAs(at(cast.stationManager, orgs.socialStation)))

/**
 * Clicks the first button or picker item that contains the name, so a name that is also part of an
 * earlier button would hit the wrong one. With no match the test fails at the click.
 */
async function tap(page: Page, name: string) {
  await page
    .findAll('button, .van-picker-column__item')
    .find(one => one.text().includes(name))!
    .trigger('click')
  await flushPromises()
}
const titles = (page: Page) => page.texts('article h2')

test('choosing a followed user shows only their summaries, choosing them again everybody', async () => {
  const page = await mountPage(AttentionSummary)
  const people = page.findAll('footer button').map(one => one.text().slice(1))
  expect(page.get('footer h2').text()).toBe(`我关注行程的用户 (${people.length})`)
  // Keeps what stands in the brackets at the start of a title: 【谢东】 and whatever follows become
  // 谢东. The set drops repeats, so its size is the number of different authors shown.
  const authors = () => new Set(titles(page).map(title => title.replace(/【(.*)】.*/, '$1')))
  await expect.poll(() => authors().size).toBeGreaterThan(1)
  await tap(page, '谢东')
  // Polled, since the old summaries may stand until the answer for the chosen user has arrived.
  await expect.poll(authors).toEqual(new Set(['谢东']))
  await tap(page, '谢东')
  await expect.poll(() => authors().size).toBeGreaterThan(1)
})

test('a user is only asked for once he is chosen', async () => {
  let asksForOne: boolean | undefined
  intercept((url, { body }) => {
    // Looks for the key and not for its value. An undefined workNo vanishes when a body is turned
    // into JSON and so counts as not asked for.
    if (url.includes('list/following')) asksForOne = 'workNo' in JSON.parse(String(body))
  })
  const page = await mountPage(AttentionSummary)
  expect(asksForOne).toBe(false)
  // The first tap chooses the user and the second takes the choice back, after which the key has
  // to be gone again.
  for (const isChosen of [true, false]) {
    await tap(page, '谢东')
    await expect.poll(() => asksForOne).toBe(isChosen)
  }
})

test('a slow line leaves open how many are followed', async () => {
  // A promise that never settles keeps the requests waiting, so the heading must show a dash and
  // not a count of 0.
  intercept(() => new Promise<void>(() => {}))
  const page = await mountPage(AttentionSummary)
  expect(page.get('footer h2').text()).toBe('我关注行程的用户 (-)')
})

test('dates in the wrong order change places', async () => {
  // Months count from 0, so this is 20 May 2024, and the date pickers open in that month.
  vi.setSystemTime(new Date(2024, 4, 20, 9))
  const page = await mountPage(MySummary)
  const asked: string[] = []
  // Set only after mounting, so that the page's first load is not counted; void keeps the length
  // that push returns from becoming the interceptor's result.
  intercept(async url => void asked.push(url))
  // The places count from 0: place 9 is the 10th as start and place 5 the 6th as end. The page has
  // to turn them into 6 to 10 May.
  for (const [end, day] of [
    ['开始日期', 9],
    ['结束日期', 5],
  ] as const) {
    await page.tap(end)
    await page.findAll('.van-picker-column').at(-1)!.findAll('li')[day].trigger('click')
    await page.tap('确定')
  }
  vi.useRealTimers()
  expect(page.texts('.dates .date')).toEqual(['2024-05-06', '2024-05-10'])
  expect(page.get('[role=status]').text()).toBe('已自动调整日期顺序')
  expect(titles(page).at(-1)).toBe('2024-05-06 工作总结')
  expect(titles(page)[0]).toBe('2024-05-10 工作总结')
  // Two confirmed dates make two requests; changing their places must not cost a third.
  expect(asked).toHaveLength(2)
})

test('a link that leads to one day leads on to all others, once its dates are cleared', async () => {
  const { list } = await getMyTripSummaryList({
    startDate: '',
    endDate: '',
    keyword: '',
    pageNum: 1,
    pageSize: 9,
  })
  // The date comes from the second summary in the list, so the records must hold at least two.
  const page = await mountPage(MySummary, { date: list![1].submitDate })
  await expect.poll(() => titles(page).length).toBe(1)
  for (const clear of page.findAll('.dates .clear')) await clear.trigger('click')
  await expect.poll(() => titles(page).length).toBeGreaterThan(1)
})

test('the link of somebody without a staff number names none', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText')
  useUserStore().employeeInfo = { name: '', workNo: '', domainAccount: '' }
  const page = await mountPage(MySummary)
  await page.tap('复制外链')
  await page.shows('复制成功')
  // The date must follow the question mark directly and end the link, so a staff number on either
  // side of it, even an empty one, fails the match.
  expect(writeText.mock.lastCall![0]).toMatch(/attention-summary\?date=[\d-]+$/)
})

test('without the followed users the page still shows summaries', async () => {
  breakDown(/cc-relation/)
  const following = await mountPage(AttentionSummary)
  // A failed request counts as 0 followed users, unlike one still under way, which shows a dash.
  expect(following.get('footer h2').text()).toBe('我关注行程的用户 (0)')
  await expect.poll(() => titles(following)).not.toEqual([])
  expect((await mountPage(MySummary)).find('footer').exists()).toBe(false)
})

test.each([{ workStatus: false }, { valid: false }])('whoever is gone follows nobody: %o', async change => {
  const [gone, ...others] = await getFollowerList()
  // Changes the member's own record and leaves the relation alone, so the list has to look at the
  // state of the member.
  members.update(members.find(one => one.workNo === gone.workNo)!.id, change)
  expect(await getFollowerList()).toEqual(others)
})

test("a copied summary names the day's facts, and not the employee", () => {
  const summary: TripSummary = {
    employeeName: '林晓航',
    submitDate: '2024-05-10',
    signInTime: '2024-05-10 08:42:00',
    signOutTime: '2024-05-10 18:12:00',
    workHours: 9.5,
    workScheduleList: [{ matterTypeName: '客户拜访', signInfo: '恒远物流' }],
    aiSummary: '拜访 **1** 家',
  }
  expect(textOf(summary)).toBe(`2024-05-10 工作总结

签到签退：2024-05-10 08:42:00~2024-05-10 18:12:00

工作历程：
【客户拜访】恒远物流

工作总结：
拜访 **1** 家
`)
  const { employeeName, submitDate } = summary
  // A day that has only begun: both times, the matter's signInfo and aiSummary are left out.
  const begun = { employeeName, submitDate, workScheduleList: [{ matterTypeName: '客户拜访' }] }
  expect(textOf(begun)).not.toContain('undefined')
})

test('a matter that was never finished is not told as done', async () => {
  // Asks anew at each call, for one summary only, so the same day can be compared before and after
  // the change below.
  const latest = async () =>
    (await getMyTripSummaryList({ startDate: '', endDate: '', keyword: '', pageNum: 1, pageSize: 1 }))
      .list![0]
  const { submitDate, workScheduleList } = await latest()
  expect(workScheduleList.length).toBeGreaterThan(0)
  // Resets the matters planned for that day, whoever they belong to. The summary must then count 0
  // as done, which shows that it follows the records.
  for (const { id, planStartTime } of tripMatters.all())
    if (planStartTime.startsWith(submitDate)) tripMatters.update(id, { status: tripStatus.new })
  expect((await latest()).aiSummary).toContain('已完成 **0** 项')
})
