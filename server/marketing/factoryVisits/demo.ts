/*
 * Makes twelve sample applications for one salesperson, spread over past and coming days. Each
 * combines a customer from the demo book with an itinerary and a budget whose codes come from the
 * dictionaries. The position in the row decides status, dates, customer and amounts, so the
 * samples differ in a predictable way. An application in approval also inserts a matching request,
 * so the two agree.
 */
import { range } from 'es-toolkit'
import { customerCates } from '@/api/customerBook'
import { inspectionStatuses, visitReasons, type Itinerary } from '@/api/marketing/returnToCompanyInspection'
import { approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { newId, type Stored } from '@server/core/database'
import { pastRequest } from '@server/core/demoApprovals'
import { orderNumber } from '@server/core/orderNumbers'
import { members } from '@server/core/people'
import { daysAgo } from '@server/marketing/contracts/demo'
import { canModify } from '@server/marketing/customerBook/customers'
import { salesMarket } from '@server/marketing/salesCustomers'
import { companyOf } from './companies'
import { entriesOf } from './dictionaries'
import type { Application } from './kinds'
import { kind, requestOf } from './requests'

function demoItinerary(day: string): Itinerary[] {
  // Keyed by the texts of the itinerary dictionary. Codes and names written side by side have to
  // agree with the dictionaries: hotel '3' is the third hotel there.
  const answers: Record<string, Itinerary> = {
    到达澄湾: { arrivalDate: day, arrivalTimePeriod: 1, arrivalType: 2 },
    酒店住宿: { isBookHotel: 1, hotel: '3', hotelName: '澄湾国际酒店' },
    用餐: {
      isArrangeMeal: 1,
      mealType: 0,
      lunchList: [{ lunchMealTime: day, lunchRestaurantName: '1', lunchRestaurantNameDesc: '望湖楼' }],
      dinnerList: [{ dinnerMealTime: day, dinnerRestaurantName: '2', dinnerRestaurantNameDesc: '澄湾渔港' }],
      isParkMeal: 0,
      parkMealRemark: 1,
    },
    参观: {
      isVisit: 1,
      visitItems: '1,2',
      visitItemsName: '展厅,总装车间',
      isTestDrive: 0,
      hasOtherParkItinerary: 0,
    },
    座谈交流: {
      isCommunication: 1,
      communicationPurpose: '商定明年的采购计划',
      invitedLeader: '王海涛',
      isSigningCeremony: 0,
    },
    后续行程: { subsequentTripType: 1, arrivalType1: 2 },
  }
  // The dictionary gives order and codes, and entries without an answer are skipped. 园区用餐 has
  // none, so the types run 1, 2, 3, 5, 6, 7.
  return entriesOf('itinerary_type')
    .filter(({ dicValue }) => answers[dicValue])
    .map(({ dicCode, dicValue }) => ({
      itineraryType: String(dicCode),
      itineraryTypeName: dicValue,
      ...answers[dicValue],
    }))
}

function demoApplication(nth: number): Stored<Application> {
  const ownerId = cast.salesperson.memberId
  const customers = salesMarket.customers.demo(
    one => canModify(one, members.get(ownerId)!) && String(one.customerCate) !== customerCates.person,
  )
  // The remainder starts again at the first customer when there are fewer customers than
  // applications. Contacts are taken out, as storeApplication does too.
  const { contactInfos, ...company } = companyOf(customers[nth % customers.length])
  // The defaults step in for a customer without contacts.
  const { name = '钱卫东', phone = '13900139300' } = contactInfos.at(0) ?? {}
  // The first applications go through the statuses in turn; those beyond the list are approved.
  const status = Object.values(inspectionStatuses)[nth] ?? inspectionStatuses.approved
  const createTime = daysAgo(1 + nth * 6)
  // A negative count of days lies ahead. For nth 0 the guests arrive in 10 days and leave in 12;
  // for nth 2 they came 2 days ago and leave today. Arrival is 11 days after creation each time.
  const [arriveTime, returnTime] = [10, 12].map(days => daysAgo(nth * 6 - days).slice(0, 10))
  // Costs exist from nth 5 on, where they are 4625. Earlier applications have none.
  const application: Stored<Application> = {
    id: newId(),
    inspectionNo: orderNumber('HS', createTime),
    ownerId,
    status,
    createTime,
    actualCost: nth > 4 ? 4200 + nth * 85 : undefined,
    basicInfo: {
      visitType: visitReasons.order,
      intentionCarNum: String(10 + nth * 5),
      customerList: [{ ...company, customerType1: nth > 3 ? 'V1' : 'V2' }],
      visitBackground: '客户计划更换一批燃油车，希望实地了解生产与换电能力。',
      companyInfoSupplement: company.companyInfoSupplement || '长期承运港口集装箱',
      arriveTime,
      returnTime,
      needAssignReception: 1,
      receptionCarType: '商务车',
      estimatedMileage: '60',
      accompanyLeader: '王海涛',
    },
    visitorList: [
      {
        companyName: company.customerName,
        companyId: company.customerId,
        visitorName: name,
        phone,
        gender: 1,
        position: '总经理',
        decisionType: '1',
        decisionTypeName: '决策者',
        isMainGuest: 1,
      },
    ],
    itineraryList: demoItinerary(arriveTime),
    budgetList: entriesOf('budget_item').map(({ dicCode, dicValue }, index) => ({
      budgetItem: dicCode,
      budgetItemName: dicValue,
      applyAmount: ['1600', '1000', '600', '900', '500', String(400 + nth * 50)][index] ?? '',
    })),
  }
  if (status !== inspectionStatuses.inApproval) return application
  // The request is made from the finished application, so its id can be added just afterwards.
  const request = pastRequest(kind, createTime, requestOf(application))
  return { ...application, approvalId: approvals.insert(request).id }
}

/**
 * A function, so that customers and days are read when it is called.
 */
export const demoApplications = () => range(12).map(demoApplication)
