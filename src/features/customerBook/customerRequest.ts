import { omit, pick } from 'es-toolkit'
import {
  customerCates,
  formFields,
  subordinate,
  unanswered,
  type Code,
  type CustomerSave,
  type Id,
} from '@/api/customerBook'
import { addressFields } from '@/utils/regions'
import type { CustomerForm, CustomerParams } from './customerForm'
import { addressOf, categoryOf, nameOf, type Market } from './market'

/** Passed by all checks. With an id, the save merges the customer with a duplicate. */
export type Ready = { mergeCustomerId?: Id }

const numberOf = (code: Code | null | undefined) => (code === '' || code == null ? null : Number(code))

/** Returns the fields above the tabs. */
function headData<Form extends CustomerForm>(market: Market<Form>, form: Form) {
  const isCompany = categoryOf(market, form)?.isCompany
  const place = pick(addressOf(market, form), addressFields)
  return {
    ...pick(form, Object.keys({ ...formFields.all, ...market.ownFields }) as (keyof Form)[]),
    phone: isCompany ? '' : form.phone,
    companyId: isCompany ? form.query.eid : '',
    sceneCustomerId: numberOf(form.sceneCustomerId),
    ...place,
    fullAddress: [place.provinceName, place.cityName, place.areaName, place.address].join(''),
    orgNature: numberOf(form.orgNature),
    orgTrade: numberOf(form.orgTrade),
    orgSale: numberOf(form.orgSale),
    orgBuyNum: numberOf(form.orgBuyNum),
    level: numberOf(market.levelOf(form)),
    source: numberOf(form.source) ?? '',
    classification: numberOf(form.classification) ?? '',
    carTeamNature:
      [customerCates.fleet, customerCates.person].includes(form.customerCate) && form.sceneCustomerId
        ? subordinate
        : null,
    ...market.request(form),
  }
}

/**
 * Returns whether the customer needs trucks, as far as a sent requirement tells. The form keeps its reason for no need, in
 * case the user deletes the requirement again.
 */
function demandOf({
  intention,
  haveOrder,
  isPlanCustomer,
}: Pick<CustomerParams, 'intention' | 'haveOrder' | 'isPlanCustomer'>) {
  if (!intention) return {}
  const isAsked = !haveOrder && !isPlanCustomer
  return {
    ...((intention.demandFlag || isAsked) && { demandFlag: intention.demandFlag || unanswered }),
    ...(isAsked && { noDemandReason: '', noDemandReasonCode: '' }),
  }
}

/** Returns the request of a save: the whole record, with the fields that the user can't change. */
export function requestOf<Form extends CustomerForm>(
  market: Market<Form>,
  form: Form,
  _loaded?: unknown,
  ready: Ready = {},
): CustomerSave {
  const { customerBlockList } = form.params
  // Without the open tab and the time of the load, so that a repeated save is the same request.
  const tabs = omit(form.params, ['customerBlockList', 'tabIndex', 'tempTime'])
  const painPoints = customerBlockList.filter(
    one => one.id || one.category || one.blockDesc || one.resolveCase,
  )
  return {
    ...headData(market, form),
    ...tabs,
    ...demandOf(tabs),
    ...(painPoints.length ? { customerBlockReqs: painPoints } : { customerBlockList: [] }),
    version: 1,
    id: form.customId,
    name: nameOf(market, form),
    customerCate: Number(form.customerCate),
    ...ready,
  } as CustomerSave
}
