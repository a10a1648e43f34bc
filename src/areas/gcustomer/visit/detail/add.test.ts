import { expect, test } from 'vitest'
import type { MasterCustomer } from '@/api/gcustomer/crm'
import { results } from '@/features/customerBook/results'
import { endApp, mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { signInAs } from '@server/testing'
import add from './add.vue'

test('a visit to a customer of the master data still has him after the phone has ended the app', async () => {
  await signInAs(internationalCast.representative)
  results.customerInfo.set({ mcs_name: 'Mekong Haulage', mcs_sapnumber: '100482' } as MasterCustomer)
  const open = async () => (await mountPage(add, { visitType: '1' })).text()
  expect(await open()).toContain('Mekong Haulage')
  await endApp()
  expect(await open()).toContain('Mekong Haulage')
})
