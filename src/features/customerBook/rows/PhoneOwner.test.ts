/*
 * Follows the question whose a phone number is, from the form of a new fleet to the notice on the
 * page. A customer in the simulated server gets the number, a colleague enters the same one for a
 * contact, and the lookup fails before it succeeds.
 */
import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { customerCates } from '@/api/customerBook'
import { tenantBook } from '@/api/tenantMarketing/crm'
import { provideMarket } from '@/features/customerBook/market'
import { tenantMarketFor } from '@/features/customerBook/markets/tenant'
import { useCustomerForm } from '@/features/customerBook/useCustomerForm'
import { mountPage } from '@/testing/page'
import { breakDown, person, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantMarket } from '@server/tenantMarketing/customers'
import PhoneOwner from './PhoneOwner.vue'

test("a fleet's save tells whose the contact's number is, though looking it up had failed before", async () => {
  const phone = '13705709901'
  const query = { pageNum: 1, pageSize: 1, nameOrPhone: '葛春燕' }
  const [{ id }] = (await person(tenantCast.officer)(tenantBook.getCustomerList, query)).list
  // The number is written straight into the server's records, so it is taken before the colleague
  // signs in.
  tenantMarket.customers.update(id, { phone })
  await signInAs(tenantCast.colleague)
  // `find` uses up the first failure and shows no notice, the first `checkAgain` uses up the
  // second and rejects. Only the third request gets an answer, so a failed lookup must not be
  // remembered as "free".
  breakDown(/phoneExists/, 2)
  const page = await mountPage(
    defineComponent(() => {
      const market = tenantMarketFor(customerCates.fleet)
      provideMarket(market)
      const customer = useCustomerForm(market, 'add')
      customer.setCategory(customerCates.fleet, '')
      customer.form.params.contactInfos = [{ name: '', phone }]
      return () => h(PhoneOwner, { customer, byAuthority: true })
    }),
  )
  const owner = page.getComponent(PhoneOwner).vm as unknown as InstanceType<typeof PhoneOwner>
  await owner.find(phone)
  expect(page.text()).not.toContain('已有')
  await expect(owner.checkAgain()).rejects.toMatchObject({ status: 500 })
  expect(await owner.checkAgain()).toBe(false)
  expect(page.text()).toContain('已有该个人客户信息')
})
