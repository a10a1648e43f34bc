import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { branches, salesUnits } from '@server/marketing/salesOrganisation'
import { signInAs } from '@server/testing'
import CompanyProfile from './companyProfile.vue'
import ProvinceProfile from './provinceProfile.vue'

test.each([1, 2])('the head of %i branches chooses among them', async count => {
  for (const { id } of branches().slice(0, count))
    salesUnits.update(id, { managerIds: [cast.branchHead.memberId] })
  await signInAs(cast.branchHead)
  const page = await mountPage(CompanyProfile)
  const bar = () => page.findAll('.person-bar button')
  await expect.poll(() => bar()).toHaveLength(3)
  await expect.poll(() => bar()[0].attributes('disabled') === undefined).toBe(count > 1)
})

test.each([1, 2])('the manager of %i provinces chooses among them', async count => {
  const provinces = salesUnits.where('parentId', 301).slice(0, count)
  for (const { id } of provinces) salesUnits.update(id, { managerIds: [cast.provinceManager.memberId] })
  await signInAs(cast.provinceManager)
  const page = await mountPage(ProvinceProfile)
  const bar = () => page.findAll('.person-bar button')
  await expect.poll(() => bar()).toHaveLength(3)
  expect(bar().map(one => one.attributes('disabled') === undefined)).toEqual([false, count > 1, true])
})
