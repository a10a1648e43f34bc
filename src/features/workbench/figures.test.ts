import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { h } from 'vue'
import { holdingStatuses } from '@/api/serviceStation/borrowOrder'
import { EventBus } from '@/runtime/emitter'
import { useUserStore } from '@/store/modules/user'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import MyTodo from './my-todo.vue'
import ServiceIndex from './service-index.vue'

it.each([
  ['-', 'nobody knows', '{}', 500],
  ['0', 'the answer lacks', '{"code":200,"data":{}}', 200],
])('shows "%s" for a figure that %s', async (shown, _, answer, status) => {
  await signInAs(cast.salesperson)
  intercept(() => new Response(answer, { status }))
  const page = await mountPage(MyTodo)
  await flushPromises()
  expect(page.texts('b')).toEqual(Array(4).fill(shown))
})

it('shows no zero while the figures are on their way, as after a switch of the organisation', async () => {
  await signInAs(cast.salesperson)
  let answer: (response: Response) => void = () => {}
  intercept(() => new Promise<Response>(resolve => (answer = resolve)))
  const page = await mountPage(MyTodo)
  expect(page.get('b').text()).toBe('-')
  answer(new Response('{"code":200,"data":{"pendingCount":3}}'))
  await expect.poll(() => page.get('b').text()).toContain('3')
})

it('marks trucks that have come since the user accepted some of those that he had seen', async () => {
  await signInAs(cast.headquarters)
  let pendingCount = 5
  intercept(() => Response.json({ code: 200, pendingCount, data: { pendingCount } }))
  const page = await mountPage(() => h(ServiceIndex, { isShowService: false, isShowStartAcceptance: true }))
  const figure = () => page.get('b').text()
  const loads = async (count: number, shown: string) => {
    pendingCount = count
    EventBus.emit('myBenchRefresh')
    await expect.poll(figure).toBe(shown)
  }
  await expect.poll(figure).toBe('5新')
  await page.get('.figures button').trigger('click')
  await loads(5, '5')
  await loads(2, '2')
  await loads(4, '4新')
})

it.each([
  [cast.engineer, 4],
  [cast.salesperson, 0],
])('leads from borrowed parts to their list whoever has one (%#)', async (actor, count) => {
  await signInAs(actor)
  await useUserStore().getMenusList()
  const page = await mountPage(ServiceIndex)
  await page.shows('待归还数量')
  expect(page.findAll('.figures button')).toHaveLength(count)
})

it('leads from overdue parts to these alone', async () => {
  await signInAs(cast.engineer)
  await useUserStore().getMenusList()
  const page = await mountPage(ServiceIndex)
  await page.shows('超期数量')
  await page.findAll('.figures button')[2].trigger('click')
  const address = () => testRouter.currentRoute.value.fullPath
  await expect.poll(address).toBe(`/serviceStation/borrowOrder/myBorrow?status=${holdingStatuses.overdue}`)
})
