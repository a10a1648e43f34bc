import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { visitTypes, type VisitExpense } from '@/api/visits'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { salesVisits as stored } from '@server/marketing/salesVisits'
import { loseAnswer, signInAs } from '@server/testing'
import { provideVisitMarket } from './market'
import { salesVisits } from './markets/sales'
import { useVisit } from './useVisit'

test('a save that comes again after a lost answer takes nothing of the first for another phone’s', async () => {
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id } = stored.visits
    .where('memberId', memberId)
    .find(
      one => one.version === 3 && one.status < 3 && one.visitType === visitTypes.offline && one.customerId,
    )!
  stored.visits.update(id, { status: 2, endAddress: undefined, visitExpenseList: [] })
  let run!: ReturnType<typeof useVisit>
  await mountPage(
    defineComponent(() => {
      provideVisitMarket(salesVisits)
      run = useVisit(salesVisits, id)
      return () => ''
    }),
  )
  const visit = await vi.waitUntil(() => run.record.data)
  const byHand = { provinceName: '浙江省', address: '东门', positioningAddress: '浙江省江南大道1号' }
  Object.assign(visit.endAddress, byHand)
  const expense: VisitExpense = { amount: '80', remark: '', isAdd: true }
  visit.visitExpenseList.push(expense, { ...expense, amount: '30' })
  loseAnswer(/newVisitUpdate/)
  await expect(run.save()).rejects.toBeTruthy()
  vi.setSystemTime(Date.now() + 60_000)
  visit.visitExpenseList.splice(0)
  await run.save().finally(() => vi.useRealTimers())
  expect(stored.visits.get(id)).toMatchObject({ endAddress: { address: '东门' }, visitExpenseList: [] })
})
