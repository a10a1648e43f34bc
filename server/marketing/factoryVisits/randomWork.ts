/*
 * Plays random work on factory visits through the same API calls that users make, answers the
 * to-dos that arise, and states rules that must hold meanwhile. The steps choose among recent
 * visits of two salespeople whatever their status, so some calls are refused by the server. New
 * visits borrow their content from the first stored application, which therefore has to exist.
 */
import { pick } from 'es-toolkit'
import { expect } from 'vitest'
import * as api from '@/api/marketing/returnToCompanyInspection'
import { cast } from '@server/core/cast'
import { requestIn, waitsWhileAsked, ways, type Dice, type RandomWork } from '@server/randomWork'
import { findCustomer } from '@server/marketing/customerBook/customers'
import { salesMarket } from '@server/marketing/salesCustomers'
import { person } from '@server/testing'
import { companyOf, customersOf, withPresentCompanies } from './companies'
import { applications } from './records'

/**
 * Each is called like a function to make a request as that person, and also carries the member.
 */
const people = [cast.salesperson, cast.secondSalesperson].map(person)
/**
 * Undefined for visits of other owners. someVisit filters by this, so the visits it returns have
 * an owner here.
 */
const ownerOf = ({ ownerId }: { ownerId: number }) => people.find(one => one.member.id === ownerId)!
/** One of the latest visits, so that much happens to each. */
const someVisit = ({ oneOf }: Dice) => oneOf(applications.all(one => Boolean(ownerOf(one))).slice(-6))

/** A visit like the first one, by customers whom its guide has now. */
function newVisit(dice: Dice, who: (typeof people)[number]): api.BackCompanyInspection {
  // A deep copy, so that changes to the new visit can't reach the stored one. Its id and status
  // end up in `lists`, and the pick below leaves them out, so saving creates a new draft.
  const { basicInfo, visitorList, ...lists } = structuredClone(applications.all()[0])
  // Taken from the guide's own customers, since storing refuses anyone else's.
  const company = { ...companyOf(dice.oneOf(customersOf(who.member.id).slice(-8))), customerType1: 'V2' }
  return {
    ...pick(lists, ['itineraryList', 'budgetList']),
    basicInfo: { ...basicInfo, customerList: [company] },
    visitorList: visitorList.map(one => ({
      ...one,
      companyName: company.customerName,
      companyId: company.customerId,
    })),
  }
}

/**
 * The id may be an application's id or its number, because the server accepts both.
 */
const feedback = (id: string, amount: number) => ({
  id,
  hasReimbursement: '1' as const,
  expenseList: [{ name: '餐费', amount: `${amount}`, isCustom: false }],
  surveyAnswers: Array(8).fill('satisfied'),
  suggestion: '希望增加试驾时间',
})

export const randomWork: RandomWork = {
  steps: {
    'plan a factory visit'(dice) {
      const who = dice.oneOf(people)
      return who(api.saveBackCompanyInspection, newVisit(dice, who))
    },
    'add a company to a factory visit'(dice) {
      const visit = someVisit(dice)
      const who = ownerOf(visit)
      const { basicInfo, visitorList } = newVisit(dice, who)
      // The whole visit is sent, but the server reads just the id and the content from it. Added
      // visitors are not main guests, so the visit keeps the one it had. Visits in approval or
      // approved are refused.
      return who(api.saveBackCompanyInspection, {
        ...visit,
        id: String(visit.id),
        basicInfo: {
          ...visit.basicInfo,
          customerList: [...visit.basicInfo.customerList, ...basicInfo.customerList],
        },
        visitorList: [...visit.visitorList, ...visitorList.map(one => ({ ...one, isMainGuest: 0 as const }))],
      })
    },
    async 'submit a factory visit'(dice) {
      const visit = someVisit(dice)
      const who = ownerOf(visit)
      const shown = await who(api.detailBackCompanyInspection, { id: String(visit.id) })
      // The shown detail has the fields of basicInfo at its top level, so it can stand in for
      // basicInfo as well.
      return who(api.submitBackCompanyInspection, { ...shown, basicInfo: shown })
    },
    'tell how a factory visit went'(dice) {
      const visit = someVisit(dice)
      return ownerOf(visit)(api.saveInspectionFeedback, feedback(String(visit.id), dice.upTo(900)))
    },
    'take a factory visit back, copy or delete it'(dice) {
      const visit = someVisit(dice)
      const { cancelBackCompanyInspection, copyBackCompanyInspection, deleteBackCompanyInspection } = api
      // A draft (100) is deleted and one in approval (200) is taken back. Any other status leads
      // to a copy, which the server allows for approved visits and refuses for the rest. The cast
      // just satisfies the type of the lookup.
      const act = { 100: deleteBackCompanyInspection, 200: cancelBackCompanyInspection }[
        visit.status as '100'
      ]
      return ownerOf(visit)(act ?? copyBackCompanyInspection, { id: String(visit.id) })
    },
  },

  todos: {
    async 回司考察申请({ bizNo }, who) {
      // The to-do names the request, and the application is found through its approvalId.
      const { id } = applications.only({ approvalId: requestIn(bizNo) })
      const shown = await who(api.detailBackCompanyInspection, { id: String(id) })
      return who(api.submitBackCompanyInspection, { ...shown, basicInfo: shown })
    },
    // Here bizNo is the inspection number, which the server accepts in place of an id.
    回司考察反馈: ({ bizNo }, who) => who(api.saveInspectionFeedback, feedback(bizNo, 120)),
  },

  rules: {
    'a factory visit goes its way': ways(applications, 'status', {
      100: ['200'],
      200: ['100', '300', '400'],
      300: ['200'],
      500: ['200'],
    }),
    'a factory visit is in approval while its request waits': waitsWhileAsked(
      applications,
      'approvalId',
      one => one.status === '200',
    ),
    'a factory visit names its companies as the book does, and its people with them': () => () => {
      // Limited to visits in approval, whose companies have to be found in the book by then.
      for (const visit of applications.all(one => one.status === '200')) {
        // Compares what readers see, with names already renewed, not the stored names.
        const { basicInfo, visitorList, inspectionNo } = withPresentCompanies(visit)
        const companies = basicInfo.customerList
        for (const { customerId, customerName } of companies)
          expect(findCustomer(salesMarket, customerId)?.name, inspectionNo).toBe(customerName)
        const names = companies.map(one => one.customerName)
        // Comparing the list of strays with an empty one shows the visitors concerned when the
        // rule fails.
        expect(
          visitorList.filter(one => !names.includes(one.companyName!)),
          inspectionNo,
        ).toEqual([])
      }
    },
  },
}
