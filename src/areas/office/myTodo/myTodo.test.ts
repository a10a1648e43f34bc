import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { cast } from '@server/core/cast'
import { intercept, person, signInAs } from '@server/testing'
import { myTodoStatistics } from '@/api/office/office'
import { EventBus } from '@/runtime/emitter'
import { pressBack } from '@/runtime/stack'
import { mountPage, testRouter } from '@/testing/page'
import MyTodo from './index.vue'

const unread = async () => (await person(cast.supervisor)(myTodoStatistics)).data.unReadCount

async function openTodos() {
  await signInAs(cast.supervisor)
  const page = await mountPage(MyTodo)
  return {
    page,
    rows: () => page.findAll('.card'),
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
  await tap('行政通知')
  expect(testRouter.currentRoute.value.path).toBe('/')
  expect(await unread()).toBe(before)

  await tap('行程总结')
  expect(testRouter.currentRoute.value.path).toBe('/pages/work-summary/my-summary')
  expect(await unread()).toBe(before - 1)
  expect(page.findAll('.unread')).toHaveLength(before - 1)

  intercept(url => (url.includes('/read') ? new Response('{}', { status: 500 }) : undefined))
  await tap('授信账户')
  expect(testRouter.currentRoute.value.path).toBe('/office/myWallet/bill')
  expect(page.get('[role=status]').text()).toBe('已阅标记失败')
})

test('a search looks in the chosen tab, and asks again for the same text', async () => {
  const { page, rows, tap } = await openTodos()
  const asked: string[] = []
  intercept(url => void asked.push(decodeURIComponent(url.replace(/.*\?/, ''))))
  await tap('已办')
  await page.get('input').setValue('体检')
  await tap('搜索')
  await tap('搜索')
  expect(asked).toEqual([
    'queryType=MY_FINISH&condition=&pageNum=1&pageSize=10',
    ...Array(2).fill('queryType=MY_FINISH&condition=体检&pageNum=1&pageSize=10'),
  ])
  expect(rows().map(row => row.get('header').text())).toEqual(['行政通知已办理'])
})

test('going back opens the home page, whose figures load again', async () => {
  await openTodos()
  const told = vi.fn<() => void>()
  EventBus.on('backWorkbench', told)
  pressBack()
  await flushPromises()
  expect(told).toHaveBeenCalledOnce()
  expect(testRouter.currentRoute.value.path).toBe('/pages/index')
})
