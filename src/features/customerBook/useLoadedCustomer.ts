import { isPlainObject, pick } from 'es-toolkit'
import { priceOf, type CustomerRecord } from '@/api/customerBook'
import { useMerge } from '@/kit/form/useMerge'
import { kept } from '@/store/stored'
import { maskMiddle } from '@/utils/format'
import { mobileIn } from '@/utils/phoneNumbers'
import { addressFields } from '@/utils/regions'
import { defaultTransport, fillGaps, isClosed, type CustomerForm, type CustomerParams } from './customerForm'
import { addressOf, categoryOf, type Market } from './market'

const lock = <T>(entries: T[]) => entries.map(one => ({ ...one, canModify: false }))

/** A customer of the pool is only shown, even to those who may change it. */
const locked = (customer: CustomerRecord): CustomerRecord => ({
  ...customer,
  canModify: false,
  contactInfos: lock(customer.contactInfos ?? []).map(one => ({ ...one, phone: maskMiddle(one.phone) })),
  carTeams: lock(customer.carTeams),
  customerCars: lock(customer.customerCars ?? []),
  intentionResps: lock(customer.intentionResps),
})

/** Puts a loaded customer into the form. */
function fillForm<Form extends CustomerForm>(market: Market<Form>, form: Form, customer: CustomerRecord) {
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
  // A visit may have stored the country's code, which this form refuses. Abroad, nobody is reached without.
  if (!market.world)
    for (const contact of params.contactInfos)
      for (const field of ['phone', 'tel'] as const)
        contact[field] &&= mobileIn(contact[field]) || contact[field]
  return form
}

const [sceneCodes, sceneTexts] = [
  ['sceneType', 'sceneName', 'sceneCustomerId'],
  ['sceneTypeName', 'sceneCustomerName', 'editSceneType'],
] as const
const demandFields = ['demandFlag', 'noDemandReason', 'noDemandReasonCode', 'intentionResps'] as const

/** Keeps the form of a stored customer in step with what colleagues change about him. */
export function useLoadedCustomer<Form extends CustomerForm>(
  market: Market<Form>,
  form: Form,
  inPool: boolean,
) {
  const fill = (into: Form, customer: CustomerRecord) =>
    fillForm(market, into, inPool ? locked(customer) : customer)
  /** The user has lost the right to change him since the form was filled. */
  let isLost = false
  function fillAgain(last: Form, customer: CustomerRecord) {
    const { phone } = last
    const now = fill(last, customer)
    isLost = form.canModify && !customer.canModify
    // He hears so from the server: all of it is still sent. By then the number comes masked, which counts for no change.
    if (isLost) now.phone = phone
    now.canModify = form.canModify
    now.params.canModify = form.params.canModify
    return now
  }
  const { begin, catchUp, stored, follow } = useMerge(
    () => form,
    async last => fillAgain(last, await market.api.companyDetail({ id: form.customId })),
    {
      keys: ['labelId'],
      isClosed,
      groups: form => ({
        place: [addressOf(market, form), addressFields],
        scene: [form, [...sceneCodes, ...sceneTexts], pick(form, sceneCodes)],
        demand: [form.params, demandFields, demandOf(form.params)],
        price: [form.params.customerDemandZsyDTO ?? {}, Object.keys(priceOf())],
      }),
    },
  )

  /**
   * With what was added since the load, here or by a colleague: a customer has one open requirement at most. Once stored,
   * that ends the reason for needing none.
   */
  function demandOf({ noDemandReasonCode, intentionResps }: CustomerParams): unknown {
    const known = stored()?.params.intentionResps.map(one => one.id)
    const added = intentionResps.find(one => one.demandFlag && !known?.includes(one.id))
    const trucks = added?.truckRefResps.map(one => [one.predictBuyCarId, one.buyNum])
    return [added ? '' : noDemandReasonCode, added?.predictBuyTime, trucks]
  }

  return {
    takeCustomer(loaded: CustomerRecord) {
      const { params } = fill(form, loaded)
      const { provinceName, address } = addressOf(market, form)
      Object.assign(params, { tempTime: Date.now(), lacksAddress: !provinceName || !address })
      isLost = false
      begin()
    },
    isLost: () => isLost,
    /** Shows what has become of the customer meanwhile, and keeps what was typed. */
    follow: (customer: CustomerRecord) => follow(last => fillAgain(last, customer)),
    catchUp,
    /** As it was loaded. */
    stored,
  }
}
