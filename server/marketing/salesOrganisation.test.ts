import { expect, it } from 'vitest'
import { cast } from '@server/core/cast'
import { members } from '@server/core/people'
import { branches, chainOfApprovers } from './salesOrganisation'

it('ends a chain of approvers at the top of the line', () => {
  expect(chainOfApprovers(cast.provinceManager.memberId, '一', '二')).toEqual({
    一: [cast.branchHead.memberId],
  })
})

it('asks no administrator beside the only head who is left', () => {
  const [head] = chainOfApprovers(cast.provinceManager.memberId, '一').一
  for (const { managerIds } of branches())
    for (const id of managerIds) if (id !== head) members.update(id, { workStatus: false })
  expect(chainOfApprovers(cast.provinceManager.memberId, '一', '二')).toEqual({ 一: [head] })
})
