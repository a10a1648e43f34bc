/*
 * Keeps the marketing activities of the sales force and answers the requests to list, read, add
 * and change them. Reading goes through `seenActivities` and changing through `ownActivities`, so
 * a reader of someone's work can't alter it. Forms for adding and changing both pass through
 * `activityFrom`, which refuses or normalises them before anything is stored. An activity refers
 * to customers by id, in itself and in its result rows; their names are looked up again on
 * reading, and their ids are rewritten when two customers are merged.
 */
import dayjs from 'dayjs'
import { anyOf, salesForce } from '@/api/audience'
import { internationalForce } from '@/api/gcustomer/crm'
import * as api from '@/api/marketing/activity'
import { leasingStaff } from '@/api/tenantMarketing/crm'
import { isSame } from '@/utils/form'
import { maskMiddle } from '@/utils/format'
import { cast } from '@server/core/cast'
import { inDays, now } from '@server/core/clock'
import { collection, newId } from '@server/core/database'
import { demoPhoto, requireFile } from '@server/core/files'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { readsWorkOf } from './contracts/contracts'
import { canModify, customerToRead, isFoundBy } from './customerBook/customers'
import { salesDictionaries, textOf, truckModels } from './dictionaries'
import { salesMarket } from './salesCustomers'

// The keys are the codes that an activity stores. `textOf('activity_type', …)` reads the first
// list both for the demo names and to check the type of a form.
salesDictionaries.add({
  activity_type: api.activityTypeNames.entries(),
  customer_people_num: { 1: '10人以下', 2: '10-30人', 3: '30-100人', 4: '100人以上' },
  activity_noVisit_reason: { 1: '暂无购车意向', 2: '已购其他品牌', 3: '已转交同事跟进', 4: '其他' },
})

/**
 * `memberId` is the owner, on whom both reading and changing depend.
 */
type Activity = api.ActivityRecord & { memberId: number }

function demoActivities(): Activity[] {
  const { memberId } = cast.salesperson
  const companies = salesMarket.customers.demo(one => one.accountId === memberId && Boolean(one.companyId))
  return companies.slice(0, 12).map((customer, index) => {
    // Types run from '1' to '8' and start again: index 7 gives '8', index 8 gives '1'. The days go
    // back in steps of 11, from 3 days ago at index 0 to 124 days ago at index 11.
    const type = String(1 + (index % 8))
    const day = dayjs(now()).subtract(3 + index * 11, 'day')
    const { modelCode, modelName } = truckModels[index % truckModels.length]
    const result = {
      id: newId(),
      customerId: customer.id,
      customerName: customer.name,
      predictBuyCarId: modelCode,
      predictBuyCarName: modelName,
      buyNum: 2 + index,
      predictBuyTime: '2',
    }
    // Indexes 3, 7 and 11 become activities without a next visit, which have a reason and no
    // results. The others plan a visit and hold one result row.
    return {
      id: index + 1,
      memberId,
      name: `${customer.cityName}电动重卡${textOf('activity_type', type)}`,
      orgName: customer.name,
      activityCustomerId: customer.id,
      type,
      startTime: day.format('YYYY-MM-DD 09:30:00'),
      endTime: day.format('YYYY-MM-DD 16:00:00'),
      province: String(customer.province),
      city: String(customer.city),
      area: String(customer.area),
      address: customer.address ?? '',
      fullAddress: customer.fullAddress,
      peopleNum: '2',
      description: '邀请周边车队到场，介绍新车型并安排试驾。',
      attachments: [{ url: demoPhoto('活动现场'), fileName: '活动现场.jpg' }],
      ...(index % 4 === 3
        ? { nextVisit: '0', reason: '1', activityResults: [] }
        : {
            nextVisit: '1',
            planVisitTime: inDays(14, day),
            visitType: '1',
            activityResults: [result],
          }),
    }
  })
}

export const activities = collection<Activity>('activities', demoActivities)
/**
 * Reading is granted by `readsWorkOf`, which may let in more members than the owner; changes need
 * `memberId` to be the member's own id.
 */
const seenActivities = visible(activities, '活动', ({ memberId }, call) => readsWorkOf(memberId, call))
const ownActivities = visible(activities, '活动', ({ memberId }, { member }) => memberId === member.id)

// When one customer is merged into another, both places that hold a customer id must follow, or
// activities would point to the id that was merged away. With 7 merged into 3, an id of 7 or '7'
// becomes 3, and others stay as they are.
salesMarket.onMerge.push((fromId, intoId) => {
  const moved = (id: number | string) => (Number(id) === fromId ? intoId : id)
  for (const { id, activityCustomerId, activityResults } of activities.all())
    activities.update(id, {
      activityCustomerId: moved(activityCustomerId),
      activityResults: activityResults.map(row => ({ ...row, customerId: moved(row.customerId) })),
    })
})

/** The customer's present name. `before` is the name in the activity, for a customer who is no longer in the book. */
const nameNow = (customerId: number | string, before = '') =>
  salesMarket.customers.get(customerId)?.name ?? before

serve(api.customerList, salesForce, (_, { member }) => ({
  list: salesMarket.customers
    .all(one => canModify(one, member))
    .map(({ id, name }) => ({ id, name, orgName: name })),
}))

/** The other markets have no activities of their own. They name those of the sales company as a customer's source. */
const otherMarkets = anyOf(internationalForce, leasingStaff)

serve(api.getActivity, anyOf(salesForce, otherMarkets), ({ type: wanted, nameOrPhone, ...page }, call) => {
  // Other markets choose from the activities of all members, the sales force from those it may
  // read. An empty type or 'all' leaves the types unfiltered.
  const rows = (isIn(otherMarkets, call) ? activities : seenActivities(call))
    .all(one => !wanted || wanted === 'all' || isSame(one.type, wanted))
    .sort(latestBy('startTime'))
    .flatMap(({ id, name, orgName, type, startTime, activityCustomerId }) => {
      const customer = salesMarket.customers.get(activityCustomerId)
      // A customer who has left the book, or whom the caller may not modify, counts as hidden: the
      // phone is masked below, and `isFoundBy` is told so for the search.
      const isHidden = !customer || !canModify(customer, call.member)
      // A row stays if the text fits the activity's name or its customer. Without a customer in
      // the book, the name alone can match. Returning an empty list drops the row before paging,
      // so pages are cut from matches alone.
      if (!finds(nameOrPhone, name) && !(customer && isFoundBy(customer, nameOrPhone, isHidden))) return []
      const contact = customer?.contactInfos?.[0]
      return {
        id,
        name,
        orgName: nameNow(activityCustomerId, orgName),
        type,
        startTime,
        phone: isHidden ? maskMiddle(contact?.phone) : contact?.phone,
        activityCustomer: contact?.name,
      }
    })
  return pageOf(rows, page)
})

serve(api.getActivityDetailA, salesForce, ({ id }, call) => {
  // `need` refuses an activity that the caller may not read, just as it does an unknown id.
  const { attachments, ...activity } = seenActivities(call).need(id)
  return {
    ...activity,
    orgName: nameNow(activity.activityCustomerId, activity.orgName),
    activityResults: activity.activityResults.map(row => ({
      ...row,
      customerName: nameNow(row.customerId, row.customerName),
    })),
    attachments: attachments.map(file => ({ ...file, downUrl: file.url })),
  }
})

/**
 * The activity to store for a form, which is refused if something is wrong. An activity keeps the customers whom it
 * named before, though they may have left the user's book.
 */
function activityFrom(activity: api.ActivityRecord, { member }: Call, before?: Activity): Activity {
  refuseWrong([...api.factChecks(activity), ...api.resultChecks(activity)])
  // `Number` makes NaN of text such as 'abc', and NaN >= 0 is false, so such text is refused along
  // with negative numbers. An activity without results passes.
  refuseUnless(
    activity.activityResults.every(({ buyNum }) => Number(buyNum) >= 0),
    '购车数量输入有误',
  )
  refuseUnless(textOf('activity_type', activity.type), '活动类型不能为空')
  activity.attachments.forEach(({ url }) => requireFile(url))

  // Ids arrive as numbers or strings; turning them into numbers lets '12' match 12 in `known`.
  const customersOf = (one: api.ActivityRecord) =>
    [one.activityCustomerId, ...one.activityResults.map(row => row.customerId)].map(Number)
  // A new activity has no known customers, so each one it names must pass `customerToRead`. On a
  // change, ids named before skip that check, in whichever place they stood: a customer from an
  // old result row may become the activity's customer.
  const known = before ? customersOf(before) : []
  const customerOf = (id: number | string) =>
    known.includes(Number(id)) ? id : customerToRead(salesMarket, id, member).id

  // `memberId` follows the spread, so the sender of a form can't choose the owner. `nextVisit`
  // becomes '1' or '0', with empty or missing values giving '0'. Attachments shrink to two fields,
  // which drops the `downUrl` added on reading. New result rows get an id, by which they can later
  // be deleted.
  return {
    ...activity,
    memberId: member.id,
    nextVisit: Number(activity.nextVisit) ? '1' : '0',
    attachments: activity.attachments.map(({ url, fileName }) => ({ url, fileName })),
    activityCustomerId: customerOf(activity.activityCustomerId),
    activityResults: activity.activityResults.map(row => ({
      ...row,
      id: row.id ?? newId(),
      customerId: customerOf(row.customerId),
    })),
  }
}

serve(api.addActivity, salesForce, (activity, call) => {
  // The form's id is blanked, so the sender can't choose the id of a new activity.
  activities.insert(activityFrom({ ...activity, id: undefined }, call))
})

serve(api.putActivity, salesForce, (activity, call) => {
  // The stored activity is fetched first: it proves ownership, and its customers are the ones that
  // `activityFrom` accepts unchecked.
  const before = ownActivities(call).need(activity.id)
  activities.update(before.id, activityFrom(activity, call, before))
})

// The `id` is that of a result row, not of an activity. The activity holding the row is found
// among the caller's own and stays, even when its last result goes.
serve(api.deleteAct, salesForce, ({ id }, call) => {
  const activity = ownActivities(call).need(one => one.activityResults.some(row => row.id === id))
  activities.update(activity.id, { activityResults: activity.activityResults.filter(row => row.id !== id) })
})
