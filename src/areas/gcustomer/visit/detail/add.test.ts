import { expect, test } from 'vitest'
import type { MasterCustomer } from '@/api/gcustomer/crm'
import { results } from '@/features/customerBook/results'
import DateRow from '@/kit/form/DateRow.vue'
import { endApp, mountPage, startAnew } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { internationalVisits } from '@server/gcustomer/visits'
import { allAnswered, intercept, loseAnswer, signInAs } from '@server/testing'
import add from './add.vue'

test('a visit to a customer of the master data still has him after the phone has ended the app', async () => {
  await signInAs(internationalCast.representative)
  results.customerInfo.set({ mcs_name: 'Mekong Haulage', mcs_sapnumber: '100482' } as MasterCustomer)
  const open = async () => (await mountPage(add, { visitType: '1' })).text()
  expect(await open()).toContain('Mekong Haulage')
  await endApp()
  expect(await open()).toContain('Mekong Haulage')
})

test('a visit to a company names it, not its contact', async () => {
  await signInAs(internationalCast.representative)
  intercept(url =>
    url.includes('companyDetail')
      ? Response.json({ id: 7, name: 'Niran', orgName: 'Mekong Haulage' })
      : undefined,
  )
  results.selectdCeneCustomer.set({ id: 7 })
  await (await mountPage(add, { visitType: '1' })).shows('Mekong Haulage')
})

test('a cold visit whose answer got lost stays when the app is started anew, and the next one planned over it', async () => {
  await signInAs(internationalCast.representative)
  const before = internationalVisits.visits.all().length
  const times = ['2030-01-02 09:00:00', '2030-01-02 14:00:00']
  loseAnswer(/newAddVisit/)
  for (const time of times) {
    const page = await mountPage(add, { visitType: '5' })
    await page.findComponent(DateRow).setValue(time)
    await page.tap('保存')
    if (time !== times[0]) await page.tap('确定') // sends the second visit, though the first may be stored
    await allAnswered()
    await startAnew()
  }
  const added = internationalVisits.visits.all().slice(before)
  expect(added.map(one => one.planAddress?.actTime)).toEqual(times)
})
