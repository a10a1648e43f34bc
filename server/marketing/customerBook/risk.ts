import { pick, pickBy, sortBy } from 'es-toolkit'
import type { RiskProfile, RiskQuery } from '@/api/customerBook'
import { isNotEmpty } from '@/utils/form'
import { nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { troubles } from '@server/marketing/companies'
import { canModify, customerToRead, findCustomer } from './customers'
import type { Market } from './market'

interface Profile extends RiskQuery {
  updateTime: string
  /** The member who has confirmed the identity. */
  memberId: number
  /** The customer's name at that time, which may differ from the confirmed one. */
  customerName?: string
}

const grades = ['A', 'B', 'C', 'D', 'E'] as const
const rules = ['历史还款记录', '负债水平', '司法信息', '经营年限']

/** An identity number of this country, or of another one. */
const identityNumber = /^(\d{17}[\dX]|[\dA-Z]{5,16})$/i

const shownFields = [
  'custName',
  'companyName',
  'companySocialCreditCode',
  'salesMethods',
  'updateTime',
] as const

const nameOf = ({ custType, companyName, custName }: RiskQuery) =>
  (custType === 'company' ? companyName : custName) ?? ''

/** Plays the credit service. It knows everybody who has been confirmed once, and judges the same name always alike. */
export function serveRisk(market: Market) {
  const { title, api, audience } = market
  const profiles = collection<Profile>(`${title}风险画像`)

  /**
   * Whether the member may read the identity numbers: he has entered them, or may change the customer. Others read only
   * the grade.
   */
  function mayRead(profile: Profile, member: Stored<Member>) {
    const customer = findCustomer(market, profile.localCustId)
    return profile.memberId === member.id || Boolean(customer && canModify(customer, member))
  }

  function profileFor(profile: Profile, member: Stored<Member>): RiskProfile {
    const sum = [...nameOf(profile)].reduce((total, letter) => total + letter.charCodeAt(0), 0)
    const debts = Array.from({ length: sum % 3 }, (_, nth) => ({
      contract_no: `JR2024${sum + nth}`,
      uncollected_amount: 120_000 + nth * 35_000,
      overdue_amount: String(8_000 + nth * 1_500),
    }))
    return {
      isNeedForward: false,
      ...pick(profile, shownFields),
      ...(mayRead(profile, member) && { idCardCode: profile.idCardCode, phoneNumber: profile.phoneNum }),
      riskLevel: grades[sum % 5],
      ruleDetailTotal: rules.map((ruleName, nth) => ({
        ruleName,
        ruleResult: (sum + nth) % 4 ? '正常' : '需关注',
      })),
      custDeptOverdue: debts,
      lrDeptOverdue: debts.slice(1),
    }
  }

  serve(api.riskProfile, audience, (query, { member }) => {
    const customer = query.localCustId ? customerToRead(market, query.localCustId, member) : undefined
    const name = nameOf(query)
    refuseUnless(name !== troubles.credit, '征信服务未返回结果，请稍后再试')
    // Several people may have the same name, so a person's phone number has to agree, too.
    const isPerson = query.custType !== 'company'
    const isNamed = (one: Profile) => nameOf(one) === name && (!isPerson || one.phoneNum === query.phoneNum)
    const isOfCustomer = (one: Profile) =>
      customer !== undefined &&
      one.customerName === name &&
      findCustomer(market, one.localCustId)?.id === customer.id
    const found = profiles.all(one => one.custType === query.custType && (isNamed(one) || isOfCustomer(one)))
    /** The confirmations of this name or customer, the latest last. */
    const confirmations = sortBy(found, ['updateTime'])
    /** A member can replace only a confirmation that he may read. */
    const own = confirmations.findLast(one => mayRead(one, member))
    if (!query.isUserSubmit) {
      const known = own ?? confirmations.at(-1)
      if (known) return profileFor(known, member)
      const { custName, companyName, phoneNum } = query
      return { isNeedForward: true, custName, companyName, phoneNumber: phoneNum }
    }
    refuseUnless(identityNumber.test(query.idCardCode ?? ''), '身份证号不正确')
    const confirmed = pickBy(query, isNotEmpty) as RiskQuery
    const profile = {
      ...confirmed,
      updateTime: nowText(),
      memberId: member.id,
      customerName: customer?.name,
    }
    return profileFor(profiles.upsert(own, profile), member)
  })
}
