import dayjs from 'dayjs'
import { omit } from 'es-toolkit'
import type { SignUpConfig } from '@/api/clockIn'
import {
  tripPlanStatus,
  tripStatus,
  type TripMatterRow,
  type TripMatterType,
  type TripPlan,
  type TripSignConfig,
  type TripWork,
  type TripWorkMatter,
  type TypeNames,
} from '@/api/office/trip'
import { demoClocks, stepsNamed, workdaysBefore, type Clock } from '@server/clockIn/clocks'
import { cast, orgs } from '@server/core/cast'
import { inDays, today } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { isWorking, members, nameOf } from '@server/core/people'
import { visible } from '@server/core/records'
import { companies } from '@server/marketing/companies'

const type = (id: number, typeName: string, systemCode: string, ...children: string[]): TripMatterType => ({
  id,
  typeName,
  systemCode,
  children: children.map((name, index) => ({ id: id * 10 + index + 1, typeName: name })),
})
export const types = [
  type(1, '客户拜访', 'CUSTOMER_VISIT', '需求沟通', '商务洽谈', '售后回访'),
  type(2, '供应商考察', 'SUPPLIER_SURVEY', '准入考察', '质量审核'),
  type(3, '会议', 'MEETING', '内部会议', '行业会议'),
  type(4, '在途', 'TRAVEL'),
]
export const typeWith = (id: number | string | undefined) => types.find(one => one.id === Number(id))

export type Work = TripWork & Pick<TypeNames, 'matterSubTypeId'>

export function namesOf({ matterTypeId, matterSubTypeId }: Work) {
  const { typeName, systemCode = '', children } = typeWith(matterTypeId)!
  const matterSubTypeName = children?.find(one => one.id === Number(matterSubTypeId))?.typeName ?? ''
  return { matterTypeName: typeName, systemCode, matterSubTypeName }
}

export const daySteps = stepsNamed(1, '签到', '签退')

/** The steps of a matter. Only for a survey, people also clock on the shop floor. Other matters leave its `isEnabled` out. */
export const matterSteps = (typeId: number | string | undefined): TripSignConfig[] =>
  stepsNamed(3, '到达', '现场', '离开').map(step => ({
    ...step,
    isEnabled: step.signUpName !== '现场' || typeWith(typeId)?.systemCode === 'SUPPLIER_SURVEY' || undefined,
  }))
export const stepsOf = ({ matterTypeId }: Work): SignUpConfig[] =>
  matterSteps(matterTypeId).filter(one => one.isEnabled)

interface Day {
  memberId: number
  date: string
  clocks: Clock[]
}

const demoTravellers = () =>
  members.all(
    one =>
      isWorking(one) &&
      (one.orgId === orgs.socialStation.id ||
        Object.values(cast).some(({ userId }) => userId === one.userId)),
  )

export const tripDays = collection<Day>('tripDays', () =>
  demoTravellers().flatMap(({ id: memberId }) =>
    workdaysBefore(24).map(date => {
      const forgotToSignOut = (memberId + dayjs(date).date()) % 9 === 0
      return {
        memberId,
        date,
        clocks: demoClocks(
          daySteps,
          date,
          forgotToSignOut ? ['08:42'] : ['08:42', '18:12'],
          '浙江省杭州市西湖区西园路18号',
        ),
      }
    }),
  ),
)
export const myDays = visible(tripDays, '行程', (day, { member }) => day.memberId === member.id)

/** The record of a member's day, made when it is first needed. */
export const ensureDay = (memberId: number, date: string) =>
  tripDays.find(one => one.memberId === memberId && one.date === date) ??
  tripDays.insert({ memberId, date, clocks: [] })

export interface Matter
  extends
    Work,
    Pick<
      TripWorkMatter,
      'calendarId' | 'status' | 'workBrief' | 'workSummary' | 'workSummaryRemark' | 'aiDetectionRemark'
    > {
  memberId: number
  clocks: Clock[]
}

export const newMatter = ({ id, memberId }: Stored<Day>, work: Work & Partial<Matter>): Matter => ({
  status: tripStatus.new,
  workBrief: '',
  workSummary: '',
  workSummaryRemark: '',
  aiDetectionRemark: '',
  clocks: [],
  ...work,
  memberId,
  calendarId: id,
})

const contacts = ['张建军', '马国强', '何海波', '周永福', '孙志明']

/** The contact at a company, by its place in the register. */
export const contactAt = (index: number) => ({
  name: contacts[index % contacts.length],
  phone: String(13_857_160_021 + index * 1357),
  position: index % 2 ? '采购经理' : '车队长',
})

const visits: [company: number, result: string][] = [
  [0, '确认 3 台牵引车的配置，下周报价'],
  [3, '反映油耗偏高，已约服务站检测'],
  [5, '年底有 10 台换车计划'],
  [7, '试驾体验良好，关注金融方案'],
]

function demoVisit(date: string, index: number): Work {
  const [company] = visits[index % visits.length]
  const { name: contactName, phone: contactPhone, position } = contactAt(company)
  return {
    matterTypeId: 1,
    matterSubTypeId: 11 + (index % 3),
    planStartTime: `${date} 09:30`,
    planEndTime: `${date} 11:30`,
    contactName,
    contactPhone,
    extCode1: companies[company].name,
    extCode2: contactName,
    extCode3: contactPhone,
    extCode5: position,
  }
}

export const tripMatters = collection<Matter>('tripMatters', () =>
  tripDays
    .demo(day => day.date < today() && day.clocks.length > 0)
    .map((day, index) => {
      const work = demoVisit(day.date, index)
      return newMatter(day, {
        ...work,
        status: tripStatus.submitted,
        workBrief: '了解车辆使用情况和购车计划',
        workSummary: '1',
        workSummaryRemark: visits[index % visits.length][1],
        aiDetectionRemark: JSON.stringify({
          summary: '**检测通过**\n\n- 打卡记录完整\n- 工作小结与事项相符',
        }),
        clocks: demoClocks(stepsOf(work), day.date, ['09:30', '11:20']),
      })
    }),
)
export const myMatters = visible(
  tripMatters,
  '行程事项',
  (matter, { member }) => matter.memberId === member.id,
)

const statusNames: Record<number, string> = {
  [tripStatus.new]: '未开始',
  [tripStatus.underWay]: '进行中',
  [tripStatus.submitted]: '已提交',
  [tripStatus.discarded]: '已废弃',
}

export const shownMatter = ({ clocks, memberId, ...matter }: Stored<Matter>): TripWorkMatter => ({
  ...matter,
  ...namesOf(matter),
  statusDesc: statusNames[matter.status],
  workSummaryDesc: stationDictionaries.textOf('schedule_complete', matter.workSummary) ?? '',
  signUpDTOList: clocks,
  creatorName: nameOf(memberId),
})
export const matterRow = (matter: Stored<Matter>): TripMatterRow => omit(shownMatter(matter), ['calendarId'])

export type Plan = Work &
  Pick<
    TripPlan,
    'planTime' | 'remarks' | 'reminderType' | 'autoConvertToMatter' | 'syncToFeishu' | 'status'
  > & { memberId: number }

export const tripPlans = collection<Plan>('tripPlans', () =>
  [cast.salesperson, cast.provinceManager].flatMap(({ memberId }) =>
    [1, 3].map(ahead => {
      const planTime = inDays(ahead)
      return {
        ...demoVisit(planTime, ahead),
        memberId,
        planTime,
        status: tripPlanStatus.waiting,
        remarks: '带上新款车型资料',
        reminderType: '30',
        autoConvertToMatter: 1,
        syncToFeishu: false,
      }
    }),
  ),
)
