import { expect, it } from 'vitest'
import { cast } from '@server/core/cast'
import { chainOfApprovers } from './salesOrganisation'

it('ends a chain of approvers at the top of the line', () => {
  expect(chainOfApprovers(cast.provinceManager.memberId, '一', '二')).toEqual({
    一: [cast.branchHead.memberId],
  })
})
