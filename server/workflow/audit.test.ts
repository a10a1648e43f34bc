import { expect, test } from 'vitest'
import { orderListFactory } from '@/api/serviceStation/serviceOrder'
import { getWfxAudit } from '@/api/workflow/audit'
import { allApprovals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { internationalCast } from '@server/gcustomer/cast'
import { tenantCast } from '@server/tenantMarketing/cast'
import { person } from '@server/testing'

const readers = [cast.factoryClerk, internationalCast.otherRegion, tenantCast.colleague]

test.each([
  ['借件单审批', [true, true, true]],
  ['销售拜访计划', [true, false, false]],
  ['国际拜访计划', [false, true, false]],
  ['招商拜访补卡', [false, false, true]],
])("the maker's three companies read their own and their partners' logs: %s", async (kind, expected) => {
  const { id: auditId } = allApprovals().find(one => one.kind === kind)!
  const answers = await Promise.allSettled(readers.map(who => person(who)(getWfxAudit, { auditId })))
  expect(answers.map(one => one.status === 'fulfilled')).toEqual(expected)
})

test("the maker's three companies find the stations' orders", async () => {
  const pages = await Promise.all(
    readers.map(who => person(who)(orderListFactory, { pageNum: 1, pageSize: 1 })),
  )
  expect(pages.map(one => one.list.length)).toEqual([1, 1, 1])
})
