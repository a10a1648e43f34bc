import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leaveNull, signInAs } from '@server/testing'
import TargetResults from './components/TargetResults.vue'
import Personal from './personal.vue'

test('whoever has no scores, orders or deliveries yet reads so', async () => {
  await signInAs(cast.salesperson)
  leaveNull('personalData', 'scoreAndRank', 'orderCount', 'deliverCount', 'lostOrderCount')
  const page = await mountPage(Personal)
  await page.shows(/全国排名.*签单.*发车.*丢单/s)
})

test('targets and results that the server does not name are no zeros', async () => {
  await signInAs(cast.salesperson)
  leaveNull('customerNum', 'unitsNum', 'targetCustomerNum', 'targetUnitsNum')
  const page = await mountPage(Personal)
  await page.shows('本月计划')
  const figures = page.getComponent(TargetResults).findAll('dd')
  expect(new Set(figures.map(one => one.text()))).toEqual(new Set(['-']))
})
