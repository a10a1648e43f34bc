import { test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leaveNull, signInAs } from '@server/testing'
import Personal from './personal.vue'

test('whoever has no scores, orders or deliveries yet reads so', async () => {
  await signInAs(cast.salesperson)
  leaveNull('personalData', 'scoreAndRank', 'orderCount', 'deliverCount', 'lostOrderCount')
  const page = await mountPage(Personal)
  await page.shows(/全国排名.*签单.*发车.*丢单/s)
})
