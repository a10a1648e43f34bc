import { expect, it, vi } from 'vitest'
import { myTodoList } from '@/api/office/myTodo'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { loseAnswer, signInAs } from '@server/testing'
import Maintenance from './maintain.vue'

it('takes a decision whose answer got lost again, and refuses nobody his own', async () => {
  await signInAs(cast.provinceManager)
  const { list } = await myTodoList({ queryType: 'MY_PENDING', condition: 'CD', pageNum: 1, pageSize: 100 })
  const link = list.find(one => one.bizTypeDesc === '车队保养审批')!.appUrl!
  const page = await mountPage(Maintenance, Object.fromEntries(new URLSearchParams(link.split('?')[1])))
  loseAnswer(/maintainRecord\/audit/)
  await vi.waitFor(() => page.tap('通过'))
  await vi.waitFor(() => expect(page.text()).toContain('网络超时'))
  await page.tap('通过')
  await vi.waitFor(() => expect(page.text()).toContain('提交成功'))
})
