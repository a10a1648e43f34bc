import dayjs from 'dayjs'
import { cloneDeep } from 'es-toolkit'
import { unanswered, type ContactInfo } from '@/api/customerBook'
import {
  firstStatusOf,
  lastCorrection,
  visitStatuses,
  type ChosenItem,
  type Goal,
  type VisitAddress,
  type VisitIntention,
  type VisitRecord,
} from '@/api/visits'
import { defaultTransport } from '@/features/customerBook/customerForm'
import { codes } from '@/utils/codes'
import { getCommonTime } from '@/utils/getCommonTime'
import { emptyRegion, joinNames } from '@/utils/regions'

/** The visit of a page. The cards edit it in place. */
export interface Visit extends VisitRecord {
  /** The customer is stored, and can't be replaced. */
  isSave: boolean
  /** When the visit was loaded, the customer wanted to buy, and his requirement was stored. */
  hasStoredYes: boolean
  editsRequirement: boolean
  /** The requirement before it was edited, with the changes of colleagues. */
  formerIntention: VisitIntention
}

/** The properties of every card. */
export interface CardProps {
  params: Visit
  /** The visit can't be changed any more. */
  isOverTime?: boolean
}

/** The `clock` and `phoneTime` of a market in one time zone, where every time stays as it is. */
export const phoneClock = (_?: unknown, time = getCommonTime()) => time

export const emptyAddress = (): VisitAddress => ({
  ...emptyRegion,
  visitId: '',
  accountId: '',
  addressType: '',
  address: '',
  fullAddress: '',
  longitude: '',
  latitude: '',
  actTime: '',
})

/** Returns the time of a point that is stored. Where visits have zones, the server tells the time at the place. */
export const localTime = ({ actTime, actTimeLocalStr2 }: Partial<VisitAddress>) => actTimeLocalStr2 || actTime

/** An empty address, with fields for a service engineer who has helped. */
const emptyPoint = (): VisitAddress => ({
  ...emptyAddress(),
  serviceEngineerFlag: 0,
  serviceEngineerUserName: '',
  serviceEngineerUserId: '',
  serviceEngineerPhone: '',
})

export const emptyIntention = (): VisitIntention => ({
  id: '',
  predictBuyTime: '',
  intentionTruckRef: [],
  visitCompetitiveness: [],
  competitivenessFlag: '',
  demandFlag: 1,
  demandCloseReason: '',
})

/** Returns whether the customer wants to buy: he says so, or has a requirement and hasn't been asked yet. */
export const isBuying = ({ buyWill, intention }: Pick<VisitRecord, 'buyWill' | 'intention'>) =>
  buyWill === 1 || (buyWill === unanswered && Boolean(intention.id))

/**
 * Returns the first state of the requirement's card. A "yes" without a stored requirement, as for a colleague's customer,
 * can be changed at once.
 */
export function freshRequirement({ buyWill, intention }: Pick<VisitRecord, 'buyWill' | 'intention'>) {
  const isWanted = isBuying({ buyWill, intention })
  const { competitivenessFlag, ...rest } = buyWill === 0 ? emptyIntention() : intention
  const shown = { ...rest, competitivenessFlag: isWanted ? competitivenessFlag : 0 }
  return {
    buyWill,
    hasStoredYes: buyWill === 1 && Boolean(intention.id),
    intention: shown,
    editsRequirement: false,
    formerIntention: cloneDeep(shown),
  }
}

/** Returns the requirement after a change of customer. If the former one wanted to buy, the user is asked again. */
export const otherRequirement = ({ buyWill }: VisitRecord, intention = emptyIntention()) =>
  freshRequirement({ intention, buyWill: buyWill === 1 ? unanswered : buyWill })

/** Returns default values for every field of a visit. */
export const blankVisit = (): VisitRecord => ({
  id: 0,
  version: 0,
  visitType: 0,
  status: 0,
  canEdit: true,
  owner: true,
  source: '',
  opportunityNo: '',
  selfDrive: '',
  customerId: '',
  customerName: '',
  customerCate: '',
  contactInfos: [],
  ...interviewee(),
  planResult: '',
  goalList: [],
  visitContents: { items: [], startTime: '', endTime: '' },
  visitContent: '',
  customerSound: 0,
  soundType: '',
  productType: null,
  needHelp: unanswered,
  soundAttachment: [],
  visitedRemark: '',
  visitedRemarkMap: {
    productProblem: '',
    businessBottleneck: '',
    futureOrder: '',
    other: '',
    visitedRemark: '',
  },
  dealRequest: '',
  harvestFlag: '',
  harvest: '',
  planAddress: emptyPoint(),
  departAddress: emptyPoint(),
  startAddress: emptyPoint(),
  endAddress: emptyPoint(),
  midPoints: [],
  startAttachments: [],
  endAttachments: [],
  nextVisit: unanswered,
  nextVisitType: '',
  nextVisitTime: '',
  nextVisitGoalList: [],
  nextPlanResult: '',
  nextStepsContent: '',
  nextStepsTime: '',
  isWeight: 0,
  isLight: 0,
  buyWill: unanswered,
  intention: emptyIntention(),
  transport: defaultTransport(),
  hasBlock: unanswered,
  customerBlockList: [],
  hasExpense: unanswered,
  visitExpenseList: [],
})

/** Returns a contact as the visited person, or nobody. */
export const interviewee = (contact?: ContactInfo) => ({
  intervieweeId: contact?.id ?? '',
  intervieweeName: contact?.name ?? '',
  intervieweePhone: contact?.phone ?? '',
})

export const statusTitles = codes([
  [visitStatuses.planned, '拜访详情（未出发）'],
  [visitStatuses.departed, '拜访详情（出发中）'],
  [visitStatuses.started, '拜访详情（进行中）'],
  [visitStatuses.completed, '拜访详情（已完成）'],
  [visitStatuses.cancelled, '拜访详情（已取消）'],
  [visitStatuses.expired, '拜访详情（已过期）'],
])

/** Returns whether the server has locked the visit, or it is past noon of the day after its end. */
export const isPastCorrection = (
  visit: Pick<VisitRecord, 'canEdit' | 'status'> & { endAddress?: { actTime?: string } },
) => !visit.canEdit || (visit.status === visitStatuses.completed && dayjs().isAfter(lastCorrection(visit)))

/** Returns whether nothing can be changed. `isOverTime` is the market's `isLocked`. */
export const isDisabled = ({ status }: VisitRecord, isOverTime = false) =>
  isOverTime || status > visitStatuses.completed

/** Returns whether the next visit is fixed. It is created at the end of this one. */
export const isNextVisitFixed = ({ status, nextVisitStatus = 0 }: VisitRecord, isOverTime = false) =>
  isOverTime || status >= visitStatuses.completed || nextVisitStatus >= 1

/** Returns whether the visit's first step still lies ahead. */
export const isNotDepart = ({ status, visitType }: VisitRecord) => status === firstStatusOf(visitType)

/** Returns whether the visit has started, also if it was cancelled later. */
export const hasStarted = ({ status, startAddress }: VisitRecord) =>
  status > visitStatuses.completed ? Boolean(startAddress.actTime) : status >= visitStatuses.started

type Region = Partial<Pick<VisitAddress, 'provinceName' | 'cityName' | 'areaName' | 'address'>>

/** For a row: "江苏省 南京市 玄武区". */
export const regionNames = ({ provinceName, cityName, areaName }: Region) =>
  joinNames([provinceName, cityName, areaName])

/** As the beginning of an address: "江苏省南京市玄武区". */
export const regionText = ({ provinceName = '', cityName = '', areaName = '' }: Region) =>
  provinceName + cityName + areaName

/** Returns the point for a request, with its full address. */
export const withFullAddress = <Point extends Region>(point: Point, gap = '') => ({
  ...point,
  fullAddress: regionText(point) + gap + (point.address ?? ''),
})

export const goalStr = (goals: Goal[]) => goals.map(({ goal }) => goal).join()

/** The activities that take a text, by their codes. */
const typedItems: Record<string, string | undefined> = { 3: '娱乐', 4: '其他' }

/** Returns the activities as one text. The mark stands before typed texts, but not in replacement cards. */
export const visitContentStr = (items: ChosenItem[], mark = '+ ') =>
  items
    .map(({ itemId, item, input }) =>
      typedItems[itemId] ? `${typedItems[itemId]}：${mark}(${input})` : item,
    )
    .join()

/** Returns the summary, composed from the fields of the other cards. */
export function composedSummary(visit: VisitRecord) {
  const { visitContents, visitContent, transport, customerBlockList: points, dealRequest } = visit
  const { transportScale = '', transportDesc = '' } = transport
  const painPoints = points.map((point, index) => {
    const { blockDesc = '', hasResolved, resolveCase = '', actualResolveCase = '' } = point
    const solution = hasResolved === 1 ? `实际解决方案${actualResolveCase}` : `解决方案是${resolveCase}`
    if (points.length > 1) return `客户痛点${index + 1}${blockDesc}；${solution}。\n`
    return blockDesc && `客户的痛点是${blockDesc}；${solution}。\n`
  })
  return [
    visitContents.items.length && `活动内容：${visitContentStr(visitContents.items)}\n`,
    visitContent && `交谈内容：${visitContent}；\n`,
    (transportScale || transportDesc) && `运力情况：运力规模每年${transportScale}万吨，${transportDesc}；\n`,
    ...painPoints,
    dealRequest && `成交条件诉求：${dealRequest}；`,
  ]
    .filter(Boolean)
    .join('')
}
