import { expect, test, vi } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { branches, salesUnits } from '@server/marketing/salesOrganisation'
import { signInAs } from '@server/testing'
import CompanyProfile from './companyProfile.vue'

test.each([1, 2])('the head of %i branches chooses among them', async count => {
  for (const { id } of branches().slice(0, count))
    salesUnits.update(id, { managerIds: [cast.branchHead.memberId] })
  await signInAs(cast.branchHead)
  const page = await mountPage(CompanyProfile)
  const bar = () => page.findAll('.person-bar button')
  await vi.waitFor(() => expect(bar()).toHaveLength(3))
  await vi.waitFor(() => expect(bar()[0].attributes('disabled') === undefined).toBe(count > 1))
})
