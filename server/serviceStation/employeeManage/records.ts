/*
 * Holds the working days and work matters of station staff, with the dictionaries and clock-in
 * steps that they use. A matter belongs to a member and points to one of his days by calendarId.
 * Both collections start with demo records, and the matters are seeded through ensureDay, so they
 * share the days already there. Other modules read a caller's own records through myDays and
 * myMatters.
 */
import {
  blankMatter,
  matterStatus,
  type MatterForm,
  type SummaryAnswer,
  type WorkMatterRecord,
} from '@/api/serviceStation/employeeManage'
import { demoClocks, stepsNamed, workdaysBefore, type Clock } from '@server/clockIn/clocks'
import { collection } from '@server/core/database'
import { stationDictionaries, type DictionaryRow } from '@server/core/dictionaries'
import { visible } from '@server/core/records'
import { demoStaff, policies, rightsCustomers } from '../myCustomer'

/**
 * Names by matter type and then by sub type code. Codes must be unique across types too, since
 * subTypeNames looks them up without the type.
 */
const subTypes: Record<string, Record<string, string>> = {
  CUSTOMER_VISIT: { CARE: '客户关怀', FOLLOW_UP: '维修回访', PARTS_SALE: '配件推广' },
  ORDER_SERVICE: {
    OUT_REPAIR: '外出救援',
    IN_REPAIR: '到店维修',
    IN_MAINTENANCE: '到店保养',
    TECHNOLOGY_UPGRADE: '技改',
  },
  WAREHOUSE_MANAGEMENT: { STOCKTAKING: '盘点', SHIPPING: '发运' },
  TRAINING: { ONLINE: '在线培训', CLASSROOM: '现场培训' },
  MEETING: { WEEKLY: '例会', TOPIC: '专题会' },
  STOREKEEPER_IS_OUT: { DELIVERY: '送件', PICKUP: '取件' },
  VOCATION: { MORNING: '上午', AFTERNOON: '下午', ALL_DAY: '全天' },
  INTERNAL_AFFAIRS: { PAPERWORK: '资料整理', CLAIMS: '索赔录入' },
}

// Sub types are flattened into rows that name their parent. CARE becomes the code CARE with the
// text 客户关怀 under CUSTOMER_VISIT. The type OTHER has no sub types.
stationDictionaries.add({
  WORK_MATTER_TYPE: {
    CUSTOMER_VISIT: '客户拜访',
    ORDER_SERVICE: '工单服务',
    WAREHOUSE_MANAGEMENT: '仓库管理',
    TRAINING: '培训',
    MEETING: '会议',
    STOREKEEPER_IS_OUT: '库管外出',
    VOCATION: '休假',
    INTERNAL_AFFAIRS: '内部事务',
    OTHER: '其他',
  },
  WORK_MATTER_SUB_TYPE: Object.entries(subTypes).flatMap(([type, names]) =>
    Object.entries(names).map(([code, name]): DictionaryRow => [
      code,
      name,
      { parent: ['WORK_MATTER_TYPE', type] },
    ]),
  ),
  VISIT_METHODS: { ON_SITE: '现场拜访', PHONE: '电话拜访' },
  schedule_fleet_role: { 老板: '老板', 车队长: '车队长', 司机: '司机' },
  schedule_customer_type: { FLEET: '车队客户', COMPANY: '企业客户', PERSON: '个人客户' },
})

/** The names of sub types by their codes. Both are joined by commas. */
export const subTypeNames = (codes: string) =>
  codes
    .split(',')
    .map(code => stationDictionaries.textOf('WORK_MATTER_SUB_TYPE', code))
    .join()

/**
 * The order matters: the last MATTER step is the one that decides in matters.ts whether a summary
 * is due. The numbers begin at 1 for the two steps of a day and at 3 for those of a matter, which
 * keeps them apart.
 */
export const clockSteps = {
  CALENDAR: stepsNamed(1, '上班卡', '下班卡'),
  MATTER: stepsNamed(3, '出发卡', '到达卡', '离开卡', '结束卡'),
}

/**
 * One member's working day, with his clock-ins and his answers to the day's summary. The date has
 * no time part, so planned times can be built by appending one.
 */
interface Day {
  memberId: number
  date: string
  clocks: Clock[]
  answers: SummaryAnswer[]
}

/**
 * Arrivals run from 08:10 to 08:18 in turn, and one day in six ends early. Index 2 gives 08:12 and
 * 15:40, index 10 gives 08:11 and 17:45.
 */
export const days = collection<Day>('workingDays', () =>
  demoStaff.flatMap(({ memberId }) =>
    workdaysBefore(92).map((date, index) => ({
      memberId,
      date,
      clocks: demoClocks(clockSteps.CALENDAR, date, [
        `08:${10 + (index % 9)}`,
        index % 6 === 2 ? '15:40' : '17:45',
      ]),
      answers: [],
    })),
  ),
)
export const myDays = visible(days, '日程', (day, { member }) => day.memberId === member.id)

/**
 * Gives undefined if the member has no record for that date, which ensureDay uses to decide
 * whether to insert one.
 */
export const dayAt = (memberId: number, date: string) =>
  days.find(one => one.memberId === memberId && one.date === date)
/** The record of a member's day, made when it is first needed. */
export const ensureDay = (memberId: number, date: string) =>
  dayAt(memberId, date) ?? days.insert({ memberId, date, clocks: [], answers: [] })

export interface Matter
  extends MatterForm, Pick<WorkMatterRecord, 'status' | 'workId' | 'operateLogDtoList'> {
  memberId: number
  /**
   * The id of the Day record, from which the matter also takes its memberId.
   */
  calendarId: number
  clocks: Clock[]
}

/**
 * The order of the spreads counts: blanks come first, then the form, then the fields that a new
 * matter must start with. A form therefore can't bring its own status, owner or clock-ins.
 */
export const newMatter = ({ id, memberId }: Day & { id: number }, form: Partial<MatterForm>): Matter => ({
  ...blankMatter(),
  ...form,
  memberId,
  calendarId: id,
  status: matterStatus.new,
  workId: '',
  clocks: [],
  operateLogDtoList: [],
})

/** Demo matters: a visit on each working day of the last two weeks. Some lack their last clock-in. */
export const matters = collection<Matter>('workMatters', () =>
  demoStaff.flatMap(({ memberId }) =>
    workdaysBefore(14).map((date, index) => {
      // The remainder starts again at the first customer when there are more days than customers.
      // Policies wrap in the same way but by their own number, so the two needn't keep in step.
      const { customerId, customerName } = rightsCustomers[index % rightsCustomers.length]
      const { captainName, captainPhone } = policies[index % policies.length]
      // Days with an odd index get all four clock-ins, those with an even index lack the last one
      // at 11:45.
      const times = ['09:05', '09:40', '11:10', '11:45'].slice(0, index % 2 ? 4 : 3)
      // Status, workId and clocks come after the spread to replace the empty start that newMatter
      // gives. Only the first four visits have a workId, such as VOC72 for member 7 at index 2,
      // and the demo voices are made from these.
      return {
        ...newMatter(ensureDay(memberId, date), {
          typeName: 'CUSTOMER_VISIT',
          subTypeName: 'CARE',
          extCode1: customerName,
          customerId: String(customerId),
          extCode2: captainName,
          extCode3: '车队长',
          extCode4: captainPhone,
          planStartTime: `${date} 09:00:00`,
          planEndTime: `${date} 12:00:00`,
          visitMethods: 'ON_SITE',
          workSummary: '1',
          workSummaryRemark:
            '与车队长沟通了近期车辆的运行情况，现场检查三台牵引车的制动和冷却系统，约定下周进站保养，并介绍了冬季配件优惠活动。',
          customerComplaints: '高峰期进站排队较久',
          customerSuggestion: '希望增加夜间保养',
          competitorBenchmarking: '同级车型续航相近',
          truckPurchaseDemand: '明年计划增购5台',
        }),
        status: matterStatus.underWay,
        workId: index < 4 ? `VOC${memberId}${index}` : '',
        clocks: demoClocks(clockSteps.MATTER, date, times),
      }
    }),
  ),
)
export const myMatters = visible(matters, '工作事项', (matter, { member }) => matter.memberId === member.id)
