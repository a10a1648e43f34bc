/*
 * Checks the branch head's diary through its API: who may still be written about once a customer
 * has changed hands, and which days count as free.
 */
import { expect, test } from 'vitest'
import { createVisit, entryTypes, getDetailList, getManagerList } from '@/api/marketing/managerVisit'
import { cast } from '@server/core/cast'
import { setClock, today } from '@server/core/clock'
import { person, refused } from '@server/testing'
import { salesCast } from './cast'
import { makeResponsible } from './customerBook/rights'
import { salesMarket } from './salesCustomers'

test('a manager can correct what he did with a customer who has left his branch since, but not add to it, and finds him under his present name', async () => {
  const head = person(cast.branchHead)
  const customer = salesMarket.customers.all(one => one.accountId === cast.salesperson.memberId)[0]
  // A day's id is its date without dashes, so 2026-03-15 gives 20260315.
  const id = Number(today().replaceAll('-', ''))
  // With an entry id this rewrites that entry; without one it adds another.
  const save = (visitedRemark: string, entryId?: number) =>
    head(createVisit, {
      id,
      visitTimeStr: today(),
      csVisitManagerDetailReq: {
        id: entryId,
        type: entryTypes.customer,
        customerId: customer.id,
        startTime: `${today()} 09:00:00`,
        endTime: `${today()} 10:00:00`,
        visitedRemark,
      },
    })
  const entries = () => head(getDetailList, { id })

  await save('看车')
  // The handover must fall between the first save and the correction, or the correction would
  // prove nothing.
  makeResponsible(salesMarket, customer, salesCast.guangdongSalesperson.memberId)
  await save('看车并试驾', (await entries())[0].id)
  const customerName = '宁波远航物流有限公司'
  salesMarket.customers.update(customer.id, { name: customerName })
  expect(await entries()).toMatchObject([{ customerName, visitedRemark: '看车并试驾' }])
  // No entry id is passed, so the customer must be readable again.
  await refused(save('再次拜访'), '客户不存在，或您无权查看')
})

test('a manager need not tell what he did on a public holiday', async () => {
  setClock('2027-01-04 10:00')
  const days = await person(cast.branchHead)(getManagerList, { visitTime: '2027-01' })
  // Newest day first: Monday the 4th is a workday, the 3rd and 2nd are a weekend, and the 1st is
  // New Year's Day.
  expect(days.map(one => one.weekend)).toEqual([0, 1, 1, 1])
})
