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
import { exactNumber } from '@/utils/number'
import { addressFields } from '@/utils/regions'
import type { CustomerForm, CustomerParams } from './customerForm'
import { addressOf, categoryOf, nameOf, type Market } from './market'

/** How a customer that has passed all checks is saved: merged with this duplicate, or on its own. */
export type MergeChoice = { mergeCustomerId?: Id }

const codeNumber = (code: Code | null | undefined) => (code === '' || code == null ? null : exactNumber(code))

/** Returns the fields above the tabs. */
function headData<Form extends CustomerForm>(market: Market<Form>, form: Form, levelName: string) {
  const isCompany = categoryOf(market, form)?.isCompany
  const place = pick(addressOf(market, form), addressFields)
  return {
    ...pick(form, Object.keys({ ...formFields.all, ...market.ownFields }) as (keyof Form)[]),
    phone: isCompany ? '' : form.phone,
    companyId: isCompany ? form.query.eid : '',
    sceneCustomerId: codeNumber(form.sceneCustomerId),
    ...place,
    fullAddress: [place.provinceName, place.cityName, place.areaName, place.address].join(''),
    orgNature: codeNumber(form.orgNature),
    orgTrade: codeNumber(form.orgTrade),
    orgSale: codeNumber(form.orgSale),
    orgBuyNum: codeNumber(form.orgBuyNum),
    level: codeNumber(market.levelOf(form)),
    source: codeNumber(form.source) ?? '',
    classification: codeNumber(form.classification) ?? '',
    carTeamNature:
      [customerCates.fleet, customerCates.person].includes(form.customerCate) && form.sceneCustomerId
        ? subordinate
        : null,
    ...market.request(form, levelName),
  }
}

/**
 * Answers whether the customer needs trucks: by the requirement that is saved with him, or else as the user did. The form
 * keeps its reason for no need, in case the user deletes the requirement again.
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
  levelName: string,
  mergeChoice: MergeChoice = {},
): CustomerSave {
  const { customerBlockList } = form.params
  // Without the open tab and the time of the load, so that a repeated save is the same request.
  const tabs = omit(form.params, ['customerBlockList', 'tabIndex', 'tempTime'])
  const painPoints = customerBlockList.filter(
    one => one.id || one.category || one.blockDesc || one.resolveCase,
  )
  return {
    ...headData(market, form, levelName),
    ...tabs,
    ...demandOf(tabs),
    ...(painPoints.length ? { customerBlockReqs: painPoints } : { customerBlockList: [] }),
    version: 1,
    id: form.customId,
    name: nameOf(market, form),
    customerCate: Number(form.customerCate),
    ...mergeChoice,
  } as CustomerSave
}
