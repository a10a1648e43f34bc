import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { shownToast } from '@/runtime/feedback'
import { reloadsOf } from '@/runtime/reloads'
import { stackPages } from '@/runtime/stack'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { members } from '@server/core/people'
import { breakDown, http, intercept, signInAs } from '@server/testing'
import EmployeePicker from './EmployeePicker.vue'

/** The picker, opened by someone of the factory. */
async function openPicker(props: Record<string, unknown> = {}) {
  await signInAs(cast.salesperson)
  const answers: string[] = []
  const onSubmit = (chosen: { name: string }[]) => answers.push(chosen.map(one => one.name).join())
  const page = await mountPage({
    render: () => h(EmployeePicker, { submitText: '提交', onSubmit, ...props }),
  })
  const tap = async (text: string, selector = 'button') => {
    await vi.waitUntil(() => page.findAll(selector).some(one => one.text().includes(text)))
    await page
      .findAll(selector)
      .find(one => one.text().includes(text))!
      .trigger('click')
    await flushPromises()
  }
  const listed = () => page.findAll('[role=checkbox]').map(one => one.get('.name').text())
  const search = async (text: string) => {
    await page.get('input').setValue(text)
    await page.get('input').trigger('keypress', { keyCode: 13 })
  }
  return { page, answers, tap, listed, search }
}

test('walks down the departments to the people in them', async () => {
  const { answers, tap, listed } = await openPicker()
  await tap('提交')
  expect(shownToast.value?.message).toBe('请选择人员')
  await tap('销售部')
  await vi.waitUntil(() => listed().includes('陈立'))
  await tap('陈立', '[role=checkbox]')
  await tap('周宁', '[role=checkbox]')
  await tap('提交')
  expect(answers).toEqual(['周宁'])
})

test('tells namesakes of one department apart', async () => {
  const [li, zhang] = [cast.secondSalesperson, cast.thirdSalesperson].map(one => members.get(one.memberId)!)
  members.update(zhang.id, { name: li.name })
  const { page, search } = await openPicker()
  await search(li.name)
  const notes = () => page.texts('[role=checkbox] .note')
  await expect.poll(notes).toEqual([li, zhang].map(one => expect.stringContaining(` · ${one.workNo}`)))
})

test('walks back up to the top, also without a line', async () => {
  const { page, tap } = await openPicker()
  await tap('销售部')
  expect(page.findAll('nav button')).toHaveLength(2)
  breakDown()
  await page.get('nav button').trigger('click')
  expect(page.findAll('nav button')).toHaveLength(1)
  await tap('销售部')
})

test('a late answer for the top does not take back whoever has gone on to a department', async () => {
  const { page, tap, search } = await openPicker()
  await tap('销售部')
  let answer = () => {}
  intercept(async (url, call) => {
    if (!url.includes('department')) return
    await new Promise<void>(resolve => (answer = resolve))
    return http(url, call)
  })
  await search('')
  expect(page.findAll('nav button')).toHaveLength(1)
  await tap('销售部')
  answer()
  await vi.waitUntil(() => !reloadsOf(stackPages[0]).size)
  expect(page.findAll('nav button')).toHaveLength(2)
})

test.each([
  ['宁', '周宁'],
  ['13800138002', '周宁'],
  ['+86 138-0013-8002', '周宁'],
  ['138002', '周宁'],
  ['k001030', '周宁'],
])('finds "%s", and keeps who was chosen before', async (text, name) => {
  const before = { id: 1, name: '何静' }
  const { answers, tap, listed, search } = await openPicker({ multiple: true, people: [before] })
  await search(text)
  await vi.waitUntil(() => listed().length === 1)
  await tap(name, '[role=checkbox]')
  await tap('提交')
  expect(answers).toEqual([`何静,${name}`])
})
