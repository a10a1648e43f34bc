import { expect, test } from 'vitest'
import { inventoryList } from '@/api/serviceStation/borrowOrder'
import { mountPage } from '@/testing/page'
import { yuan } from '@/utils/money'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import inventory from './inventory.vue'

test('an unfolded borrow order shows the worth of what is still to be returned, as the folded one does', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await inventoryList({ statusList: [], pageNum: 1, pageSize: 10 })
  const orders = list.flatMap(one => one.materialList).flatMap(one => one.borrowOrderList)
  const page = await mountPage(inventory)
  for (const level of ['.card > .fold', '.fold .fold', '.order'])
    for (const entry of page.findAll(level)) await entry.find('.arrow').trigger('click')
  const shown = page.findAll('.order').map(entry => entry.find('b').text())
  expect(shown).toEqual(orders.map(one => yuan(one.pendingReturnAmount)))
})
