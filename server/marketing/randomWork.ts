import { difference, omit, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import { trucksOf, type PlanCustomer } from '@/api/monthPlans'
import * as activity from '@/api/marketing/activity'
import { convertCustomer, salesBook } from '@/api/marketing/crm'
import * as daily from '@/api/marketing/dailyWork'
import { getIntentionInfo, getIntentionList, putEditIntention } from '@/api/marketing/intention'
import { createVisit, entryTypes } from '@/api/marketing/managerVisit'
import * as media from '@/api/marketing/media'
import * as quotation from '@/api/marketing/quotation'
import { addRentHouse } from '@/api/marketing/rentHouse'
import { salesTodoApi, saveMyDailyReport } from '@/api/marketing/visits'
import { tenantTodoApi } from '@/api/tenantMarketing/crm'
import { cast } from '@server/core/cast'
import { inDays } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { idIn, waitsWhileAsked, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { activities } from './activities'
import { isOwnedBy } from './customerBook/customers'
import { reports as dailyReports } from './dailyReports'
import { truckModels } from './dictionaries'
import { entries as managerVisits } from './managerVisits'
import { records as publishings } from './media'
import { salesMarket } from './salesCustomers'
import { salesPlans } from './salesPlans'
import { salesVisits } from './salesVisits'
import { ownCustomerOf, photosOf, place, sellers } from './testing'

/**
 * The steps share these callers. A caller is a function that sends a request as its member, and
 * carries that member as `member`.
 */
const people = sellers.map(person)
const branchHead = person(cast.branchHead)

export const randomWork: RandomWork = {
  steps: {
    'clock in at the office': dice =>
      dice.oneOf(people)(daily.clockItem, {
        ...place,
        attachments: photosOf(`办公室${dice.upTo(1_000_000)}`),
      }),
    async 'write the work log, or correct it'(dice) {
      const who = dice.oneOf(people)
      // Only the person's own first five logs are fetched, as candidates for a correction. Without
      // an id the same call writes a new log.
      const { list } = await who(daily.workLogList, { pageNum: 1, pageSize: 5 })
      return who(daily.addWorkLog, {
        id: dice.isLucky(0.3) ? dice.oneOf(list).id : undefined,
        dateBegin: `${inDays(0)} 09:00:00`,
        dateEnd: `${inDays(0)} 11:00:00`,
        workType: '2',
        content: '参加省区周会',
        attachments: photosOf('会议'),
      })
    },
    'plan tomorrow'(dice) {
      const who = dice.oneOf(people)
      const { id: customerId, name: customerName } = ownCustomerOf(dice, who)
      const planVisitTime = `${inDays(1)} 09:00:00`
      const met = { intervieweePosition: '1', intervieweeName: '钱卫东', intervieweePhone: '13705709999' }
      const row = { ...place, ...met, customerId, customerName, planVisitTime, cityValue: '', visitType: '1' }
      return who(daily.tomorrowPlan, [{ ...row, planResult: '洽谈报价' }])
    },
    'hold an activity, or correct it'(dice) {
      // The activity is drawn first and its owner looked up after, so that the change comes from
      // the member it belongs to. The filter makes sure that the owner is among `people`, which
      // the non-null assertion below relies on.
      const known = dice.oneOf(activities.all(one => people.some(({ member }) => member.id === one.memberId)))
      const who = people.find(({ member }) => member.id === known.memberId)!
      // Only the first result is ever deleted, and an activity without results goes on to the
      // other two cases.
      const [gone] = known.activityResults
      if (gone && dice.isLucky(0.2)) return who(activity.deleteAct, { id: gone.id! })
      const { id: customerId, name: customerName } = ownCustomerOf(dice, who)
      const model = { predictBuyCarId: truckModels[0].modelCode, predictBuyCarName: truckModels[0].modelName }
      const result = { ...model, customerId, customerName, buyNum: dice.upTo(9), predictBuyTime: '2' }
      // The drawn activity also serves as the template for a new one, so the remaining fields have
      // plausible values. The next visit lies nine days ahead.
      const held = { ...known, nextVisit: 1, planVisitTime: `${inDays(9)} 09:00:00`, visitType: '1' }
      // A correction sends the existing results along with the new one, while a new activity
      // starts with just that one.
      return dice.isLucky()
        ? who(activity.putActivity, { ...held, activityResults: [...known.activityResults, result] })
        : who(activity.addActivity, { ...held, activityCustomerId: customerId, activityResults: [result] })
    },
    'ask for another category of a customer'(dice) {
      const who = dice.oneOf(people)
      const customer = omit(ownCustomerOf(dice, who), ['intentions', 'painPoints'])
      // The category is compared as text, since it may be a number or a string. Category 2 asks
      // for 3 and any other asks for 2, so the request always names a different category.
      return who(convertCustomer, {
        ...customer,
        customerCate: String(customer.customerCate) === '2' ? '3' : '2',
      })
    },
    async 'correct what a customer thinks of buying'(dice) {
      const who = dice.oneOf(people)
      const { list } = await who(getIntentionList, { timeType: 'all', pageNum: 1, pageSize: 100 })
      const { id, intentionTruckRefList } = dice.oneOf(list)
      // The trucks are sent back as they were read, with only their numbers drawn anew.
      return who(putEditIntention, {
        id,
        intentionTruckRefList: intentionTruckRefList.map(one => ({ ...one, buyNum: dice.upTo(9) })),
      })
    },
    'set the price of a truck': dice =>
      dice.oneOf([...people, branchHead])(quotation.modifyOffer, {
        id: dice.upTo(4),
        offer: 100_000 * dice.upTo(12),
        type: dice.oneOf(Object.values(quotation.priceTypes)),
      }),
    'help a colleague with a visit'(dice) {
      // The visit is drawn first, and the call is then made as the assistant named on it, who need
      // not be one of `people`.
      const { id, assistId } = dice.oneOf(salesVisits.visits.all(one => Boolean(one.assistId)))
      return person({ memberId: assistId! })(daily.updateAssit, { id, assistVisitedRemark: '已陪同' })
    },
    'write the daily report': dice =>
      dice.oneOf(people)(saveMyDailyReport, {
        reportDate: inDays(1 - dice.upTo(2)),
        summaryText: `拜访了${dice.upTo(9)}家客户`,
      }),
    async 'tell what one has published'(dice) {
      const who = dice.oneOf(people)
      // The day drawn can lie in an earlier month, so months other than the present one get
      // entries too.
      const yearMonth = inDays(-dice.upTo(40)).slice(0, 7)
      // If the person already has an entry for the month, its id goes along below and the call
      // corrects it. This matches the rule that a member has one entry per month.
      const known = publishings.find(one => one.memberId === who.member.id && one.yearMonth === yearMonth)
      const [platform] = media.platforms
      // The account is saved and awaited first, so the proof of publishing is sent only after that
      // call has been answered.
      await who(media.configSave, {
        yearMonth,
        platform,
        mediaName: '重卡小周',
        uploadUrl: demoPhoto('主页'),
      })
      return who(media.getCredential, {
        id: known?.id,
        yearMonth,
        imageUrl: [demoPhoto('视频')],
        certificateListInfo: [
          {
            certificateSort: 0,
            certificateName: '换电只要五分钟',
            publishYearMonth: `${yearMonth}-01`,
            playCount: dice.upTo(9000),
          },
        ],
      })
    },
    "note a manager's visit, or correct it"(dice) {
      const own = managerVisits.all(one => one.memberId === branchHead.member.id)
      // An existing visit is drawn even if a new one will be noted. Only a correction uses its id
      // and day.
      const { id, visitStartTime } = dice.oneOf(own.slice(-4))
      const isNew = dice.isLucky()
      // A correction keeps the day of the visit: a start of 2024-05-03 09:00:00 gives 2024-05-03.
      // A new visit is noted for today.
      const visitTimeStr = isNew ? inDays(0) : visitStartTime.slice(0, 10)
      const { id: customerId } = dice.oneOf(salesMarket.customers.all().slice(-8))
      // The outer id is 0 in both cases, and the id inside the detail tells a correction from a
      // new visit. An internal entry carries no customer.
      return branchHead(createVisit, {
        id: 0,
        visitTimeStr,
        csVisitManagerDetailReq: {
          id: isNew ? undefined : id,
          startTime: `${visitTimeStr} 09:00:00`,
          endTime: `${visitTimeStr} 10:30:00`,
          visitedRemark: '沟通换电站选址',
          ...(dice.isLucky() ? { type: entryTypes.customer, customerId } : { type: entryTypes.internal }),
        },
      })
    },
    'rent a home near the customers': dice =>
      dice.oneOf(people)(addRentHouse, {
        ...place,
        startTime: inDays(0),
        endTime: inDays(30 * dice.upTo(6)),
        attachments: photosOf('租赁合同'),
      }),
  },
  todos: {
    拜访待办: ({ appUrl = '' }, who) =>
      who((appUrl.startsWith('/marketing') ? salesTodoApi : tenantTodoApi).visitPendingDetail, {
        id: idIn(appUrl),
      }),
    '400商机': ({ bizNo: opportunityNo }, who) => {
      // An opportunity can have several visits, so the one wanted is the member's own that has no
      // response yet. If there were none, the destructuring would throw and the run would fail.
      const [{ id: visitId }] = salesVisits.visits
        .where('opportunityNo', opportunityNo)
        .filter(one => one.memberId === who.member.id && !one.responseTime)
      return who(salesVisits.api.recordCall, { visitId, contractTime: '' })
    },
    B岗协助工单: ({ appUrl }, who) =>
      who(daily.updateAssit, { id: idIn(appUrl), assistVisitedRemark: '已陪同' }),
  },
  reads: {
    async 'read what customers want to buy'(dice) {
      const who = dice.oneOf(people)
      // The page is this large so that the whole list comes at once. The comparisons below would
      // fail on a part of it.
      const { list } = await who(getIntentionList, { timeType: 'all', pageNum: 1, pageSize: 9999 })
      const ids = list.map(one => one.id)
      expect(new Set(ids).size).toBe(ids.length)
      // These are the wishes still marked as a demand on the customers that the member owns. Their
      // ids become numbers because `difference` compares them with the ids of the list, and a text
      // never equals a number.
      const open = salesMarket.customers
        .all(one => isOwnedBy(one, who.member))
        .flatMap(one => one.intentions.filter(wish => wish.demandFlag).map(wish => Number(wish.id)))
      const waiting = list.filter(one => !one.status && one.source !== 'activity').map(one => one.id)
      // The comparison goes one way: an open wish must be in the list as waiting, but the list may
      // hold more than that.
      expect(difference(open, waiting)).toEqual([])
      const one = dice.oneOf(list)
      // The detail must equal the list entry field by field, so a field added to only one of them
      // fails here. The customer's page after it only has to open.
      expect(await who(getIntentionInfo, { id: one.id })).toEqual(one)
      await who(salesBook.companyDetail, { id: one.customerId })
    },
  },
  rules: {
    'everybody has one report of a day, and one of what he has published in a month': () => () => {
      // A key joins member and day, or member and month. A repeated key makes the set smaller than
      // the list.
      for (const told of [
        dailyReports.all().map(one => `${one.memberId} ${one.day}`),
        publishings.all().map(one => `${one.memberId} ${one.yearMonth}`),
      ])
        expect(new Set(told).size).toBe(told.length)
    },
    "a manager's visit is to a customer who is there": () => () =>
      expect(
        managerVisits.all(
          one => one.type === entryTypes.customer && !salesMarket.customers.get(one.customerId),
        ),
      ).toEqual([]),
    'a customer gets another category while his request waits': waitsWhileAsked(
      salesMarket.customers,
      'customerTypeConvertFlowId',
      one => Boolean(one.customerTypeConvertFlowId),
    ),
    'a planned customer has the sum of his trucks': () => () => {
      const rows = salesPlans.plans.all().flatMap(plan => plan.rows)
      // Trucks without a goal count as 0, so a row without trucks must have a goal of 0. A row
      // whose own goal is undefined becomes NaN, equals no sum and is reported.
      const sumOf = (row: PlanCustomer) => sumBy(trucksOf(row), truck => Number(truck.goal ?? 0))
      expect(rows.filter(row => Number(row.goal) !== sumOf(row))).toEqual([])
    },
  },
}
