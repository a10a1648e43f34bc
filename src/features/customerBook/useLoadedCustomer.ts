import { isPlainObject, pick } from 'es-toolkit'
import { ref } from 'vue'
import { priceOf, type CustomerRecord } from '@/api/customerBook'
import { useMerge } from '@/kit/form/useMerge'
import { maskMiddle } from '@/utils/format'
import { mobileIn } from '@/utils/phoneNumbers'
import { addressFields } from '@/utils/regions'
import { defaultTransport, fillGaps, isClosed, type CustomerForm, type CustomerParams } from './customerForm'
import { isInCharge } from './isInCharge'
import { addressOf, categoryOf, type Market } from './market'

const lockEntries = <Entry>(entries: Entry[]) => entries.map(one => ({ ...one, canModify: false }))

/** Makes a customer of the pool read-only. */
const lockCustomer = (customer: CustomerRecord): CustomerRecord => ({
  ...customer,
  canModify: false,
  contactInfos: lockEntries(customer.contactInfos ?? []).map(one => ({
    ...one,
    phone: maskMiddle(one.phone),
  })),
  carTeams: lockEntries(customer.carTeams),
  customerCars: lockEntries(customer.customerCars ?? []),
  intentionResps: lockEntries(customer.intentionResps),
})

/** Puts a loaded customer into the form. */
function fillForm<Form extends CustomerForm>(market: Market<Form>, form: Form, customer: CustomerRecord) {
  const { params } = form
  const values = customer as unknown as Record<string, unknown>
  // A field that the answer lacks is emptied, unless only the form has it.
  for (const [field, held] of Object.entries(form))
    if (field in customer || !(isPlainObject(held) || field in market.formOnlyFields))
      Object.assign(form, { [field]: values[field] ?? '' })
  form.customId = customer.id
  form.customerCate = String(customer.customerCate)
  form.canModify = customer.canModify && (!market.onlyOwnerEditsHead || isInCharge(customer))
  form.editSceneType = !(customer.sceneCustomerId && customer.sceneTypeName)
  if (categoryOf(market, form)?.isCompany) {
    Object.assign(form.query, { invoiceName: customer.name, eid: customer.companyId ?? '' })
    form.name = ''
  }
  Object.assign(form.provinceCityAreaObj, pick(form, addressFields))
  // An answer may leave out an empty list, such as after a colleague has deleted the last truck.
  for (const [field, last] of Object.entries(params))
    Object.assign(params, { [field]: values[field] ?? (Array.isArray(last) ? [] : last) })
  Object.assign(params, {
    customerCate: form.customerCate,
    detailsCustomerCate: form.customerCate,
    customerId: customer.id,
    remark: customer.remark ?? '',
    transport: { ...defaultTransport(), ...customer.transport },
  })
  fillGaps(params)
  // Where fleets are added, their links may have ids of their own, by which a new one isn't found again.
  if (params.carTeamReqs) for (const fleet of params.carTeams) fleet.id = fleet.customerId || fleet.id
  // In China, numbers lose their country code, which this form refuses.
  if (!market.world)
    for (const contact of params.contactInfos)
      for (const field of ['phone', 'tel'] as const)
        contact[field] &&= mobileIn(contact[field]) || contact[field]
  return form
}

const sceneCodes = ['sceneType', 'sceneName', 'sceneCustomerId'] as const
const sceneTexts = ['sceneTypeName', 'sceneCustomerName', 'editSceneType'] as const
const demandFields = ['demandFlag', 'noDemandReason', 'noDemandReasonCode', 'intentionResps'] as const

/** Keeps the form of a stored customer in step with what colleagues change about him. */
export function useLoadedCustomer<Form extends CustomerForm>(
  market: Market<Form>,
  form: Form,
  inPool: boolean,
) {
  const fill = (into: Form, customer: CustomerRecord) =>
    fillForm(market, into, inPool ? lockCustomer(customer) : customer)
  /** Whether the customer went to a colleague after the form was filled: what was typed can be read, but not saved. */
  const hasLostRights = ref(false)
  /**
   * Fills in what is stored now. Lost rights don't lock the form: its save is still sent, so that the server tells the user.
   */
  function fillAgain(last: Form, customer: CustomerRecord) {
    const { phone } = last
    const now = fill(last, customer)
    hasLostRights.value = form.canModify && !customer.canModify
    if (hasLostRights.value) now.phone = phone // the answer has it masked
    now.canModify ||= form.canModify
    now.params.canModify ||= form.params.canModify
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
        demand: [form.params, demandFields, comparedDemand(form.params)],
        price: [form.params.customerDemandZsyDTO ?? {}, Object.keys(priceOf())],
      }),
    },
  )

  /**
   * Returns by what two states of the customer's demand are compared: the reason for no need, or the
   * requirement that was added since the load. A customer has only one open requirement, so two that were added clash.
   */
  function comparedDemand({ noDemandReasonCode, intentionResps }: CustomerParams): unknown {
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
      hasLostRights.value = false
      begin()
    },
    hasLostRights,
    /** Takes over the stored customer, and keeps what was typed. */
    follow: (customer: CustomerRecord) => follow(last => fillAgain(last, customer)),
    catchUp,
    /** The form as it was loaded. */
    stored,
  }
}
