import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import MyTodo from './my-todo.vue'

it.each([
  ['-', 'nobody knows', '{}', 500],
  ['0', 'the answer lacks', '{"code":200,"data":{}}', 200],
])('shows "%s" for a figure that %s', async (shown, _, answer, status) => {
  await signInAs(cast.salesperson)
  intercept(() => new Response(answer, { status }))
  const page = await mountPage(MyTodo)
  await flushPromises()
  expect(page.findAll('b').map(figure => figure.text())).toEqual(Array(4).fill(shown))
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
