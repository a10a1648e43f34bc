/*
 * Tests the to-do list from its tabs and search to the pages it opens, and the way back out of it.
 * Most tests go through openTodos, which signs the supervisor in, mounts the list and hands out
 * helpers for its rows and taps. Unread figures are asked from the server separately, so that they
 * can be compared with the dots on the page. The last test builds a router and a page stack of its
 * own, because there the pages below the list matter.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { range, uniq } from 'es-toolkit'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createRouter, createWebHashHistory } from 'vue-router'
import { cast } from '@server/core/cast'
import { todoSources } from '@server/office/todos'
import { breakDown, intercept, person, signInAs } from '@server/testing'
import { myTodoStatistics } from '@/api/office/myTodo'
import { EventBus } from '@/runtime/emitter'
import PageStack from '@/runtime/PageStack.vue'
import { installPageStack, pressBack, stackPages } from '@/runtime/stack'
import { mountPage, testRouter } from '@/testing/page'
import MyTodo from './index.vue'

/**
 * Asks as the supervisor without using the page, so the figure can't be one that the page merely
 * counted down itself.
 */
const unread = async () => (await person(cast.supervisor)(myTodoStatistics)).data.unReadCount

async function openTodos() {
  await signInAs(cast.supervisor)
  const page = await mountPage(MyTodo)
  return {
    page,
    // A function, as the rows have to be looked up again after a tab or a search has replaced
    // them.
    rows: () => page.findAll('.card'),
    // Takes the first match in document order: part of a text is enough, while an aria-label has
    // to match in full. A name that isn't there fails at once.
    tap: async (name: string) => {
      await page
        .findAll('button, .card')
        .find(one => one.text().includes(name) || one.attributes('aria-label') === name)!
        .trigger('click')
      await flushPromises()
    },
  }
}

test('a to-do opens the page that handles it, and is read from then on', async () => {
  const { page, tap } = await openTodos()
  const before = await unread()
  await tap('待办')
  await tap('任务审批')
  expect(testRouter.currentRoute.value.path).toBe('/pages/task/taskDetail')
  // Opening one to-do lowers the server's figure by exactly one, and the dots on the page follow.
  expect(await unread()).toBe(before - 1)
  expect(page.findAll('.unread')).toHaveLength(before - 1)

  // From here on marking as read fails, which must not keep the to-do from opening; the user is
  // only told.
  breakDown(/\/read/)
  await tap('反馈确认')
  expect(testRouter.currentRoute.value.path).toBe('/serviceStation/myFeedback/detail')
  expect(page.get('[role=status]').text()).toBe('已阅标记失败')
})

// Without a status the page is mounted with an empty query and starts on '全部'.
test.each([
  ['0', '待办'],
  ['3', '已办'],
  [undefined, '全部'],
])('figure %s of the home page opens "%s"', async (status, name) => {
  await signInAs(cast.supervisor)
  const page = await mountPage(MyTodo, status ? { status } : {})
  expect(page.get('[aria-selected=true]').text()).toBe(name)
})

test('"今日超期" of the home page opens with what is overdue, however much has come since', async () => {
  await signInAs(cast.supervisor)
  // 120 new to-dos are far more than the ten of one request, so overdue ones would be pushed well
  // back by a plain order of time.
  const waiting = range(120).map(index => ({
    bizTypeDesc: '任务',
    bizNo: `RW${index}`,
    title: `今天的任务${index}`,
    submitted: Date.now(),
  }))
  todoSources.push(() => waiting)
  // The list of sources is shared by the tests of this file, so the added one has to go again even
  // if this test fails.
  onTestFinished(() => void todoSources.pop())
  const statesOf = async (status: string) => (await mountPage(MyTodo, { status })).texts('.card .tag')
  const [pending, late] = [await statesOf('0'), await statesOf('2')]
  // In tab '0' some overdue to-do comes after a pending one; in tab '2' the last overdue one still
  // comes before the first pending one.
  expect(pending.indexOf('待办理')).toBeLessThan(pending.lastIndexOf('已超期'))
  expect(late.lastIndexOf('已超期')).toBeLessThan(late.indexOf('待办理'))
  // Both tabs hold the same states in the same numbers, so only the order may differ.
  expect(late.toSorted()).toEqual(pending.toSorted())
})

test('a search looks in the chosen tab, and asks again for the same text', async () => {
  const { page, rows, tap } = await openTodos()
  const asked: string[] = []
  // Keeps what follows the question mark, decoded so that '延期' is readable below; void makes the
  // handler return undefined and lets the request pass.
  intercept(url => void asked.push(decodeURIComponent(url.replace(/.*\?/, ''))))
  await tap('已办')
  await page.get('input').setValue('延期')
  await tap('搜索')
  await tap('搜索')
  // Only first pages count, as the list may load further ones by itself. One request comes from
  // changing the tab and two from the two searches, though their text is the same.
  expect(asked.filter(query => query.includes('pageNum=1&'))).toEqual([
    'queryType=MY_FINISH&condition=&pageNum=1&pageSize=10',
    ...Array(2).fill('queryType=MY_FINISH&condition=延期&pageNum=1&pageSize=10'),
  ])
  expect(uniq(rows().map(row => row.get('header').text()))).toEqual(['工单延期关闭已通过'])
})

test('going back opens the home page, whose figures load again', async () => {
  await openTodos()
  const told = vi.fn<() => void>()
  EventBus.on('backWorkbench', told)
  pressBack()
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/index')
  // Once is the rule: telling the home page twice would load its figures twice.
  expect(told).toHaveBeenCalledOnce()
})

test('whoever has opened his to-dos from a notification goes back to the form that he was filling in', async () => {
  await signInAs(cast.supervisor)
  const router = createRouter({
    history: createWebHashHistory(),
    routes: [{ path: '/:path(.*)', component: {} }],
  })
  // Sets the view before a page is entered, the real one only for the list. The void matters,
  // since a guard's return value can redirect or cancel the navigation.
  router.beforeEach(to => void (to.meta.view = to.path.includes('myTodo') ? MyTodo : () => null))
  installPageStack(router, () => true)
  for (const path of ['/pages/index', '/form', '/office/myTodo/index']) await router.push(path)
  const pages = mount(PageStack)
  // The history listens on the window, so it would react to the going back of later tests if it
  // stayed.
  onTestFinished(() => {
    pages.unmount()
    router.options.history.destroy()
  })
  pressBack()
  // Only the list has left the stack; the form is still the same entry and not opened anew.
  await expect.poll(() => stackPages.map(page => page.route.path)).toEqual(['/pages/index', '/form'])
})
