/*
 * Checks which buttons of the person bar can be used on the company and province pages, depending
 * on how many units the signed-in user manages.
 */
import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { branches, salesUnits } from '@server/marketing/salesOrganisation'
import { allAnswered, signInAs } from '@server/testing'
import CompanyProfile from './companyProfile.vue'
import ProvinceProfile from './provinceProfile.vue'

const provinces = () => salesUnits.where('parentId', 301)

// The flags say, button by button, whether it is enabled. A second branch or province enables one
// more button, as there is then something to choose.
test.each([
  ['the head of one branch', CompanyProfile, cast.branchHead, branches, 1, [false, true, true]],
  ['the head of two branches', CompanyProfile, cast.branchHead, branches, 2, [true, true, true]],
  ['the manager of one province', ProvinceProfile, cast.provinceManager, provinces, 1, [false, false, true]],
  ['the manager of two provinces', ProvinceProfile, cast.provinceManager, provinces, 2, [false, true, true]],
])('%s chooses where he has a choice', async (_, view, actor, units, count, choices) => {
  // Must come before the sign-in and the mounting, so that both find the units already assigned.
  for (const { id } of units().slice(0, count)) salesUnits.update(id, { managerIds: [actor.memberId] })
  await signInAs(actor)
  const page = await mountPage(view)
  // The buttons are read once, without polling, so the replies must be in first.
  await allAnswered()
  const bar = page.findAll('.person-bar button')
  expect(bar.map(one => one.attributes('disabled') === undefined)).toEqual(choices)
})
