import { range } from 'es-toolkit'
import { customerCates } from '@/api/customerBook'
import {
  inspectionStatuses,
  visitReasons,
  type BasicInfo,
  type Company,
  type InspectionFeedback,
  type InspectionLists,
  type Itinerary,
  type VisitorCompany,
} from '@/api/marketing/returnToCompanyInspection'
import type { CodeOf } from '@/utils/codes'
import { newApproval } from '@server/core/approvalFlow'
import { approvals, seedsWithRequests } from '@server/core/approvals'
import { backdated } from '@server/core/demoApprovals'
import { cast } from '@server/core/cast'
import { collection, newId, type Stored } from '@server/core/database'
import { orderNumber } from '@server/core/orderNumbers'
import { members } from '@server/core/people'
import { contracts, quantityOf } from '@server/marketing/contracts/contracts'
import { daysAgo } from '@server/marketing/contracts/demo'
import { canModify, findCustomer, type Customer } from '@server/marketing/customerBook/customers'
import { textsOf } from '@server/marketing/customerBook/views'
import { salesMarket } from '@server/marketing/salesCustomers'
import { managersOf } from '@server/marketing/salesOrganisation'
import { entriesOf, textOf } from './dictionaries'

export interface Application extends InspectionLists {
  inspectionNo: string
  ownerId: number
  status: CodeOf<typeof inspectionStatuses>
  createTime: string
  basicInfo: BasicInfo
  approvalId?: number
  actualCost?: number
  feedback?: InspectionFeedback
}

export const customersOf = (memberId: number) =>
  salesMarket.customers.all(one => canModify(one, members.get(memberId)!))

export function companyOf(customer: Stored<Customer>): VisitorCompany {
  const { id, name, customerCate, remark, fullAddress, contactInfos = [] } = customer
  const { typeName, levelName } = textsOf(salesMarket, customer)
  return {
    customerId: String(id),
    customerName: name,
    customerCate: String(customerCate),
    customerType: typeName,
    customerLevel: levelName,
    companyInfoSupplement: remark || fullAddress || '',
    companyAiSummary: '',
    orderRecordList: contracts
      .where('customerId', id)
      .filter(one => Boolean(one.signDate))
      .map(one => ({
        recordDate: `${one.signDate} 00:00:00`,
        contractNo: one.contractNumber,
        recordType: '整车销售',
        carNum: quantityOf(one),
      }))
      .sort((a, b) => b.recordDate.localeCompare(a.recordDate)),
    contactInfos: contactInfos.map(({ name, phone, sex, position, decisionType }) => ({
      name,
      phone,
      sex,
      position,
      decisionType,
      decisionTypeName: textOf('decision_type', decisionType),
    })),
  }
}

export const kind = '回司考察申请'

export const requestOf = ({ id, inspectionNo, ownerId, basicInfo }: Stored<Application>) => ({
  title: `${kind}：${inspectionNo} ${basicInfo.customerList[0].customerName}`,
  applicant: members.get(ownerId)!,
  steps: { 经理审批: managersOf(ownerId) },
  data: {},
  appUrl: `/marketing/crm/returnToCompanyInspection/applicationForm/applicationDetail?id=${id}`,
})

function demoItinerary(day: string): Itinerary[] {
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
  const { contactInfos, ...company } = companyOf(customers[nth % customers.length])
  const { name = '钱卫东', phone = '13900139300' } = contactInfos.at(0) ?? {}
  const status = Object.values(inspectionStatuses)[nth] ?? inspectionStatuses.approved
  const createTime = daysAgo(1 + nth * 6)
  const [arriveTime, returnTime] = [10, 12].map(days => daysAgo(nth * 6 - days).slice(0, 10))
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
  const request = backdated(newApproval(kind, requestOf(application)), createTime)
  return { ...application, approvalId: approvals.insert(request).id }
}

export const applications = collection<Application>('factoryVisits', () => range(12).map(demoApplication))
seedsWithRequests.push(applications)

/**
 * Companies that the book has merged or renamed since, under their names of today. Visitors are known by their
 * company's name, so they follow.
 */
export function upToDate<T extends Pick<Application, 'basicInfo' | 'visitorList'>>(application: T): T {
  const { basicInfo, visitorList } = application
  const today = (company: Company) => {
    const customer = findCustomer(salesMarket, company.customerId)
    return customer ? { ...company, customerId: String(customer.id), customerName: customer.name } : company
  }
  const companies = basicInfo.customerList
  const nowOf = new Map(companies.map(one => [one.customerName, today(one)]))
  const isMergedInto = (one: Company) => (other: Company) =>
    one.customerId !== other.customerId && today(one).customerId === other.customerId
  const customerList = companies.filter(one => !companies.some(isMergedInto(one))).map(today)
  return {
    ...application,
    basicInfo: { ...basicInfo, customerList },
    visitorList: visitorList.map(one => {
      const company = nowOf.get(one.companyName ?? '')
      return company ? { ...one, companyName: company.customerName, companyId: company.customerId } : one
    }),
  }
}
