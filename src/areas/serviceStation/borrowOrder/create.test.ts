import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import * as api from '@/api/serviceStation/borrowOrder'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { http, intercept, person, signInAs } from '@server/testing'
import create from './create.vue'

it('finds a submission again whose answer got lost', async () => {
  await signInAs(cast.serviceAdvisor)
  const ask = person(cast.serviceAdvisor)
  const orders = async () =>
    (await ask(api.borrowOrderListAll, { statusList: [], onlyMine: true, pageNum: 1, pageSize: 50 })).list
  const before = await orders()
  let answers = 0
  intercept(async (url, call) => {
    if (!/borrow\/submit/.test(url)) return
    const answer = await http(url, call)
    if (answers++) return answer
    throw new TypeError('offline')
  })
  const page = await mountPage(create, { id: String(demoBorrowId('draft')), copy: 'true' })
  const press = async (text: string) => {
    await page
      .findAll('button')
      .find(one => one.text() === text)!
      .trigger('click')
    await flushPromises()
  }
  for (const times of [1, 2]) {
    await press('提交审批')
    await press('确定')
    await vi.waitFor(() => expect(answers).toBe(times))
    await flushPromises()
  }
  expect(page.text()).toContain('提交成功')
  expect((await orders()).length).toBe(before.length + 1)
})
