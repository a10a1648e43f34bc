import { isPlainObject, pick } from 'es-toolkit'
import type { CustomerRecord } from '@/api/customerBook'
import { kept } from '@/store/stored'
import { maskMiddle } from '@/utils/format'
import { mobileIn } from '@/utils/phoneNumbers'
import { addressFields } from '@/utils/regions'
import { defaultTransport, fillGaps, type CustomerForm } from './customerForm'
import { categoryOf, type SomeMarket } from './market'

const lock = <T>(entries: T[]) => entries.map(one => ({ ...one, canModify: false }))

/** A customer of the pool is only shown, even to those who may change it. */
export const locked = (customer: CustomerRecord): CustomerRecord => ({
  ...customer,
  canModify: false,
  contactInfos: lock(customer.contactInfos ?? []).map(one => ({ ...one, phone: maskMiddle(one.phone) })),
  carTeams: lock(customer.carTeams),
  customerCars: lock(customer.customerCars ?? []),
  intentionResps: lock(customer.intentionResps),
})

/** Puts a loaded customer into the form. */
export function fillForm<Form extends CustomerForm>(
  market: Pick<SomeMarket, 'categories' | 'headIsOwners' | 'notes'>,
  form: Form,
  customer: CustomerRecord,
) {
  const { params } = form
  const values = customer as unknown as Record<string, unknown>
  // What a colleague has cleared is missing.
  for (const [field, held] of Object.entries(form))
    if (field in customer || !(isPlainObject(held) || field in market.notes))
      Object.assign(form, { [field]: values[field] ?? '' })
  form.customId = customer.id
  form.customerCate = String(customer.customerCate)
  const isOwner = customer.accountId === kept.userData.get()?.accountId
  form.canModify = customer.canModify && (isOwner || !market.headIsOwners)
  form.editSceneType = !(customer.sceneCustomerId && customer.sceneTypeName)
  if (categoryOf(market, form)?.isCompany) {
    Object.assign(form.query, { invoiceName: customer.name, eid: customer.companyId ?? '' })
    form.name = ''
  }
  Object.assign(form.provinceCityAreaObj, pick(form, addressFields))
  for (const field of Object.keys(params) as (keyof typeof params)[])
    if (values[field] != null) Object.assign(params, { [field]: values[field] })
  Object.assign(params, {
    customerCate: form.customerCate,
    detailsCustomerCate: form.customerCate,
    customerId: customer.id,
    remark: customer.remark ?? '',
    transport: { ...defaultTransport(), ...customer.transport },
  })
  fillGaps(params)
  // A visit may have stored the country's code, which this form refuses.
  for (const contact of params.contactInfos)
    for (const field of ['phone', 'tel'] as const)
      contact[field] &&= mobileIn(contact[field]) || contact[field]
  return form
}
