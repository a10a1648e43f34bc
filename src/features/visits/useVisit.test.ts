import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { visitTypes, type VisitExpense } from '@/api/visits'
import { useSubmit } from '@/kit/form/useSubmit'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { salesMarket } from '@server/marketing/salesCustomers'
import { salesVisits as stored } from '@server/marketing/salesVisits'
import { intercept, loseAnswer, signInAs } from '@server/testing'
import { provideVisitMarket } from './market'
import { salesVisits } from './markets/sales'
import { useVisit } from './useVisit'

/** A visit that is under way, without expenses so far. */
async function visitUnderWay() {
  const { id: memberId } = await signInAs(cast.salesperson)
  const { id } = stored.visits
    .where('memberId', memberId)
    .find(
      one => one.version === 3 && one.status < 3 && one.visitType === visitTypes.offline && one.customerId,
    )!
  stored.visits.update(id, { status: 2, endAddress: undefined, visitExpenseList: [] })
  return id
}
async function open(id: number) {
  let run!: ReturnType<typeof useVisit>
  let submit!: ReturnType<typeof useSubmit>['submit']
  await mountPage(
    defineComponent(() => {
      provideVisitMarket(salesVisits)
      run = useVisit(salesVisits, id)
      submit = useSubmit(run.record).submit
      return () => ''
    }),
  )
  const visit = await vi.waitUntil(() => run.record.data)
  return { visit, save: run.save, tapSave: () => submit({ staysOpen: true, send: () => run.save() }) }
}
const expense: VisitExpense = { amount: '80', remark: '', isAdd: true }

test('what was removed after a save without an answer stays removed with the next one', async () => {
  const id = await visitUnderWay()
  const { visit, save } = await open(id)
  const byHand = { provinceName: '浙江省', address: '东门', positioningAddress: '浙江省江南大道1号' }
  Object.assign(visit.endAddress, byHand)
  visit.visitExpenseList.push({ ...expense }, { ...expense, amount: '30' })
  loseAnswer(/newVisitUpdate/)
  await expect(save()).rejects.toBeTruthy()
  vi.setSystemTime(Date.now() + 60_000)
  visit.visitExpenseList.splice(0)
  await save().finally(() => vi.useRealTimers())
  expect(stored.visits.get(id)).toMatchObject({ endAddress: { address: '东门' }, visitExpenseList: [] })
})

test('an expense that was corrected after a lost answer is there again after a restart', async () => {
  const id = await visitUnderWay()
  const { visit, tapSave } = await open(id)
  visit.visitExpenseList.push({ ...expense })
  loseAnswer(/newVisitUpdate/)
  expect(await tapSave()).toBe(false)
  visit.visitExpenseList[0].amount = '30'
  await endApp()
  expect((await open(id)).visit.visitExpenseList).toMatchObject([{ amount: '30' }])
})

test('a save that can’t look up its customer leaves what a colleague has stored about him', async () => {
  const id = await visitUnderWay()
  const { visit, tapSave } = await open(id)
  const customer = () => salesMarket.customers.get(visit.customerId)!
  const transport = { ...customer().transport!, transportDesc: '往返港口' }
  salesMarket.customers.update(customer().id, { transport })
  intercept(url =>
    /newVisitDetail/.test(url) ? Promise.reject(new TypeError('Failed to fetch')) : undefined,
  )
  expect(await tapSave()).toBe(false)
  intercept(() => undefined)
  expect(await tapSave()).toBe(true)
  expect(customer().transport).toMatchObject(transport)
})
