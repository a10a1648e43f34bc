import { expect, test } from 'vitest'
import { applyCancel, applyList, applyStates } from '@/api/serviceStation/serviceApply'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { person, signInAs } from '@server/testing'
import index from './index.vue'

test('the list shows what has become of an application since', async () => {
  await signInAs(cast.engineer)
  const { list } = await applyList({ orderStatus: applyStates.saved, pageNum: 1, pageSize: 1 })
  const page = await mountPage(index)
  const card = () => page.findAll('article').find(one => one.text().includes(list[0].orderNo))!
  await expect.poll(() => card().text()).toContain('已保存')
  await person(cast.secondEngineer)(applyCancel, { id: list[0].id, reason: '' })
  await switchApps()
  await expect.poll(() => card().text()).toContain('已取消')
})
