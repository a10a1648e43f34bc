/*
 * Checks the bonus and cost pool answers against each other on the demo data: card totals against
 * the contracts listed, contract amounts against their trucks, and the pool's remainder against
 * its parts. Requests are made as particular cast members, which also tests who may read what.
 */
import { expect, test } from 'vitest'
import { awardAmounts, queryAwardDetail, queryAwardList, queryFeeDetailTotal } from '@/api/marketing/bonus'
import { minus, plus, sumOf } from '@/utils/money'
import { cast } from '@server/core/cast'
import { contracts } from '@server/marketing/contracts/contracts'
import { demoContractIds } from '@server/marketing/contracts/demo'
import { person, refused } from '@server/testing'

/**
 * The page must hold all contracts of a seller, or the sums over its rows would fall short of the
 * totals. The demo data gives each seller at most 25.
 */
const all = { pageNum: 1, pageSize: 100 }

test.each(awardAmounts.map(([field], index) => [field, index + 1] as const))(
  '%s is the sum over the contracts that its card lists',
  async (field, type) => {
    const { data } = await person(cast.salesperson)(queryAwardList, { ...all, type })
    const rows = data!.contractList!.list
    // A contract with nothing under the card's amount must be left out, not listed with 0.
    expect(rows.map(row => row[field])).not.toContain(0)
    expect(data![field]).toBeGreaterThan(0)
    expect(sumOf(rows, row => row[field])).toBe(data![field])
  },
)

test("a contract's amounts are those of its trucks", async () => {
  const seller = person(cast.salesperson)
  const { data } = await seller(queryAwardList, { ...all, type: 1 })
  for (const { id } of data!.contractList!.list) {
    const { orderList = [], ...award } = (await seller(queryAwardDetail, { id })).data!
    // Each of these three fields totals the trucks at one stage.
    for (const [field, stage] of awardAmounts.slice(1, 4))
      expect(award[field]).toBe(sumOf(orderList, one => (one.stage === stage ? one.amount : 0)))
    expect(award.prePolicyAmount).toBe(sumOf(orderList, one => one.amount))
    // The demo awards add 300 yuan per truck, so 12 trucks give 3600.
    expect(award.feeAmount).toBe(300 * orderList.length)
  }
})

test("a bonus is found by its contract, and is nobody else's to read, not even the manager's", async () => {
  const { contractNumber: keyWord } = contracts.get(demoContractIds.toPlan)!
  const { data } = await person(cast.salesperson)(queryAwardList, { ...all, type: 1, keyWord })
  // None of the 12 trucks has shipped, so nothing is payable yet, though the contract still counts
  // under type 1.
  expect(data!.contractList!.list).toMatchObject([{ orderNum: 12, deliverNum: 0, policyAmount: 0 }])
  const { id } = data!.contractList!.list[0]
  await refused(person(cast.provinceManager)(queryAwardDetail, { id }), 404)
})

test('an expense type narrows the movements, and leaves the figures', async () => {
  const ask = (type?: number) => person(cast.salesperson)(queryFeeDetailTotal, { ...all, type })
  const [whole, adjustments] = [await ask(), await ask(7)]
  // Type 7 asks for adjustments. The demo year has two, at `nth` 2 and 7.
  expect(adjustments.dataList!.list.map(one => one.type)).toEqual([2, 2])
  expect({ ...adjustments, dataList: whole.dataList }).toEqual(whole)
  await refused(ask(8), '费用类型不正确')
})

test.each([cast.salesperson, cast.branchHead])('the rest of the pool is what the page shows', async who => {
  const pool = await person(who)(queryFeeDetailTotal, all)
  // A branch head's answer lacks `feeExpect` and `feeNew` and names the remainder differently,
  // hence the fallbacks.
  const parts = [pool.feeExpect ?? 0, pool.feeNew ?? 0, pool.bossSaleAmount, pool.feeAdjust]
  expect(pool.feeRemainder ?? pool.feeCompanyRemainder).toBe(minus(plus(...parts), pool.feeSubtract))
})
