/*
 * Serves the detail, save and create calls of the earlier pages on top of today's customer
 * records. A read merges the customer, its annex and its current round into one flat record. A
 * save compares the form with that same flat record, sends the head fields that differ through
 * editCustomer, and leaves the rest to saveRest. Reading and saving are registered for each
 * earlier book, while creation is one shared call that picks the book by the caller.
 */
import { pick, pickBy } from 'es-toolkit'
import { anyOf } from '@/api/audience'
import { customerCates, type CustomerSave } from '@/api/customerBook'
import {
  postCustomerMy,
  sourceKinds,
  type CustomerSource,
  type EarlierCustomer,
  type EarlierForm,
  type EarlierSave,
} from '@/api/earlierCustomers'
import { isQuantity } from '@/api/marketing/intention'
import { isNotEmpty, isSame } from '@/utils/form'
import { maskMiddle } from '@/utils/format'
import { addressFields } from '@/utils/regions'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { isIn, serve } from '@server/core/serve'
import { activities } from '@server/marketing/activities'
import {
  canModify,
  customerToChange,
  customerToRead,
  isCompany,
  isOwnedBy,
  phonesOf,
} from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { createCustomer, editCustomer } from '@server/marketing/customerBook/saving'
import { truckModels } from '@server/marketing/dictionaries'
import { annexOf, changeRound, earlierBooks, roundOf, type EarlierBook } from './books'
import { annexFields } from './kinds'
import { stageStateOf } from './stages'

/** The fields above the tabs of today's page. */
const headFields = ['name', 'phone', 'type', 'level', ...addressFields] as const
/**
 * These go into the findings of the current round, not into the customer or the annex, so a new
 * round starts without them. A key that a form leaves out keeps its stored finding.
 */
const findingFields = [
  'lineOperated',
  'overload',
  'paymentMethod',
  'purchasingProcess',
  'purchaseDemands',
  'purchaseBudget',
  'deliveryDemands',
  'otherDemands',
  'procurements',
  'competitiveness',
] as const

/** These fields of a record as texts, which are empty for missing ones. */
const textsIn = <Key extends string>(
  record: Partial<Record<Key, unknown>> | undefined,
  keys: readonly Key[],
) => Object.fromEntries(keys.map(key => [key, String(record?.[key] ?? '')])) as Record<Key, string>

/**
 * The activity's details are looked up at each read, since saveRest stores just its bizId. A
 * source without a matching activity comes back unchanged.
 */
function withActivity(source: CustomerSource): CustomerSource {
  const activity = activities.get(source.bizId)
  if (!activity) return source
  const { name, orgName, type, startTime } = activity
  return {
    ...source,
    activityName: name,
    acitivityOrgName: orgName,
    acitivityType: type,
    acitivityStartTime: startTime,
  }
}

/**
 * The page gets this list as `fixed`, and saveForm reads it back from the flat record to refuse
 * changes of address and level, so a rule altered here alters both.
 */
function fixedFieldsOf(book: EarlierBook, customer: Customer) {
  const { province, address, level } = customer
  const fixed: EarlierCustomer['fixed'] = []
  // A company's address is fixed once it has both a province and a street. With a province but no
  // street, just the two names are fixed and the address can still be completed.
  if (isCompany(book.market, customer))
    fixed.push('name', 'orgName', ...(province && address ? addressFields : []))
  if (book.ratesCustomers && level) fixed.push('level')
  return fixed
}

/**
 * A customer as the earlier pages show him. Phone numbers and WeChat accounts, which are often the same, are masked for
 * people who can't change him.
 */
function flatRecordOf(
  book: EarlierBook,
  customer: Stored<Customer>,
  member: Stored<Member>,
): EarlierCustomer {
  // Undefined until the customer is first saved here, so each use below has to cope with a missing
  // annex.
  const annex = annexOf(book, customer.id)
  const round = roundOf(book, customer)
  const mayModify = canModify(customer, member)
  const shown = (number = '') => (mayModify ? number : maskMiddle(number))
  // The order of the spreads matters, as later keys win. The annex brings its plain wechatNum, its
  // level and its orgName, and the lines after it put the masked number, today's level and a
  // company's own name in their place. Moved to the end, it would show the number unmasked.
  return {
    ...textsIn(annex, annexFields),
    wechatNum: shown(annex?.wechatNum),
    ...textsIn(customer, ['name', 'type', 'fullAddress', 'remark', ...addressFields]),
    ...round.findings,
    ...stageStateOf(round),
    ...(isCompany(book.market, customer) && { orgName: customer.name }),
    id: customer.id,
    customerCate: customer.customerCate,
    fixed: fixedFieldsOf(book, customer),
    phone: shown(phonesOf(customer)[0]),
    nationName: customer.contactInfos?.find(one => one.phone === phonesOf(customer)[0])?.nationName,
    level: customer.level || annex?.level || '',
    labels: customer.labels ?? [],
    decisionMakers: (customer.decisionMakers ?? []).map(one => ({
      ...one,
      phone: shown(one.phone),
      wechatNum: shown(one.wechatNum),
    })),
    sources: (annex?.sources ?? []).map(one =>
      withActivity({ ...one, referrerPhone: shown(one.referrerPhone) }),
    ),
  }
}

/** Stores the fields that today's form doesn't have. */
function saveRest(book: EarlierBook, customer: Stored<Customer>, form: EarlierForm) {
  const { market, annexes } = book
  // The first save creates the annex, and later ones find it again, which keeps it to one for each
  // customer.
  const annex = annexOf(book, customer.id) ?? annexes.insert({ customerId: customer.id, sources: [] })
  const sources = form.sources.map(one => {
    // An id left over from another kind of source is cleared, so it is neither checked nor stored.
    // Source '4' with the unknown id 999999 is refused, while a referrer's source with that id
    // passes without it.
    const bizId = isSame(one.source, sourceKinds.activity) ? one.bizId : ''
    refuseUnless(!bizId || activities.get(bizId), '活动不存在')
    // Picking the keys drops the activity details that withActivity added to the record the page
    // sends back.
    return {
      ...pick(one, ['source', 'referrerName', 'referrerPhone', 'referrerTime', 'referrerOrderNo']),
      bizId,
    }
  })
  annexes.update(annex.id, { ...pick(form, annexFields), sources })
  market.customers.update(customer.id, { decisionMakers: form.decisionMakers })

  // A new round has no procurements, and then there is nothing to check.
  for (const { predictBuyCarId, buyNum } of form.procurements ?? []) {
    refuseUnless(
      truckModels.some(one => one.modelCode === predictBuyCarId),
      '请选择购车车型',
    )
    refuseUnless(isQuantity(Number(buyNum)), '请输入购车数量')
  }
  // The form's findings are laid over the stored ones, because changeRound gets the findings as
  // one whole value.
  const findings = { ...roundOf(book, customer).findings, ...pick(form, findingFields) }
  changeRound(book, customer, { findings })
}

function saveForm(book: EarlierBook, customer: Stored<Customer>, form: EarlierSave, member: Stored<Member>) {
  const { market } = book
  // Made for the member who saves, so the form is compared with what he was shown, and a number
  // that came back as it was sent doesn't count as changed.
  const before = flatRecordOf(book, customer, member)
  // If just the level went from '3' to '4', this is { level: '4' }. The checks below ask whether a
  // key is in here, so untouched fields can't cause a refusal.
  const changed = pickBy(pick(form, headFields), (value, field) => !isSame(value, before[field]))

  // For a company the flat record's orgName is the customer's name, hence the comparison. A
  // changed `name` isn't caught here but goes on to editCustomer among the changes.
  refuseUnless(!isCompany(book.market, customer) || form.orgName.trim() === customer.name, '公司名称不能修改')
  // Under this rule someone other than the owner can still save fields outside headFields: a new
  // remark passes, a new street is refused.
  if (market.rules.assistantFields && !isOwnedBy(customer, member) && Object.keys(changed).length)
    throw new Refusal('只有责任人可以修改客户的基本信息', 403)

  const hasWrongPhone = 'phone' in changed && !isCompany(book.market, customer) && !book.isPhone(form.phone)
  refuseUnless(!hasWrongPhone, '请输入正确的手机号')

  const hasMoved = addressFields.some(field => field in changed)
  // The address fields are fixed together, so looking for one of them is enough.
  refuseUnless(!hasMoved || !before.fixed?.includes('address'), '公司地址不能修改')
  refuseUnless(!('level' in changed) || !before.fixed?.includes('level'), '客户等级由系统评定，不能修改')

  // The stored name comes first so that a changed one replaces it. The full address is sent just
  // when a part of it changed, and is put together anew if the form still carries the old text.
  const todaysForm: CustomerSave = {
    ...pick(customer, ['name', 'customerCate']),
    id: form.id,
    ...changed,
    ...(hasMoved && { fullAddress: fullAddressOf(form, before) }),
    ...pick(form, ['remark', 'labels']),
  }
  // This goes before saveRest, which writes the form's decision makers as a whole, so the form's
  // list is the one that stays.
  editCustomer(market, customer, todaysForm, member)
  saveRest(book, customer, form)
}

/** The whole address, put together here for pages that don't send it. */
const fullAddressOf = (form: EarlierForm, before?: EarlierForm) =>
  isNotEmpty(form.fullAddress) && form.fullAddress !== before?.fullAddress
    ? form.fullAddress
    : form.provinceName + form.cityName + form.areaName + form.address

for (const book of earlierBooks) {
  const { market } = book
  serve(market.api.getCustomerDetail, market.audience, ({ id }, { member }) =>
    flatRecordOf(book, customerToRead(market, id, member), member),
  )
  serve(market.api.putCustomerMy, market.audience, (form, { member }) =>
    saveForm(book, customerToChange(market, form.id, member), form, member),
  )
}

serve(postCustomerMy, anyOf(...earlierBooks.map(one => one.market.audience)), (form, call) => {
  // The call is open to the audiences of these books alone, so one is found. Someone in two
  // audiences gets the earlier book in the list.
  const book = earlierBooks.find(one => isIn(one.market.audience, call))!
  refuseUnless(form.phone.trim(), '请输入手机号')
  refuseUnless(form.province || form.provinceName, '请选择省市区')
  // A blank name gives way to the company's, yet the customer is still a person. The orgName
  // itself is kept in the annex by saveRest.
  const todaysForm: CustomerSave = {
    ...pick(form, [...headFields, 'remark', 'labels']),
    name: form.name.trim() || form.orgName,
    fullAddress: fullAddressOf(form),
    customerCate: customerCates.person,
  }
  const { id } = createCustomer(book.market, todaysForm, call.member)
  // saveRest needs the stored customer, so it is read back by its new id.
  saveRest(book, book.market.customers.get(id)!, form)
})
