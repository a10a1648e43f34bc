import {
  hasOtherActivity,
  meals,
  mealsOf,
  questionsOf,
  type AskedField,
} from '@/api/marketing/itineraryRules'
import type { BasicInfo, Itinerary } from '@/api/marketing/returnToCompanyInspection'
import { restoreOrEmpty } from '@/utils/restoreOrEmpty'
import { newMealRow } from './form'

/** The control for a question. With only a label, it is a text field. */
interface Control {
  label: string
  choices?: { label: string; value: number }[]
  /** The dictionary to choose from, and the field for the chosen codes. */
  picked?: { from: string; codeField: 'hotel' | 'visitItems' | 'carModel' | 'activityType'; multiple?: true }
}

const coded = (label: string, ...texts: string[]) => ({
  label,
  choices: texts.map((text, index) => ({ label: text, value: index + 1 })),
})
const yesOrNo = (label: string) => ({
  label,
  choices: [
    { label: '是', value: 1 },
    { label: '否', value: 0 },
  ],
})
const transport = ['火车', '高铁', '飞机', '自驾']

export const controls: Record<AskedField, Control> = {
  arrivalDate: { label: '到达时间' },
  arrivalTimePeriod: coded('时间段', '上午', '下午'),
  arrivalType: coded('到达站点', ...transport),
  isBookHotel: yesOrNo('是否预订酒店'),
  hotelName: { label: '酒店', picked: { from: 'hotel', codeField: 'hotel' } },
  hotelRemark: coded('酒店其他说明', '自行预定', '当天返程'),
  isArrangeMeal: yesOrNo('是否安排外部餐厅'),
  mealType: { label: '用餐类型' },
  mealRemark: coded('用餐其他说明', '自行安排', '结束即返程'),
  isParkMeal: yesOrNo('是否园区用餐'),
  invitedLeader1: { label: '已邀请接待领导' },
  parkMealRemark: coded('园区用餐其他说明', '外部协议餐厅用餐', '自行安排', '结束即返程'),
  isVisit: yesOrNo('是否参观'),
  visitItemsName: {
    label: '参观项目',
    picked: { from: 'reception_visit_item', codeField: 'visitItems', multiple: true },
  },
  isTestDrive: yesOrNo('是否试乘试驾'),
  carModelName: { label: '试驾车型', picked: { from: 'vehicle_model', codeField: 'carModel' } },
  hasOtherParkItinerary: yesOrNo('是否有其他园区行程'),
  otherParkItems: { label: '其他园区项目' },
  visitItemsRemark: coded('参观其他说明', '已回司参观过', '仅座谈交流', '仅旅游'),
  isCommunication: yesOrNo('是否座谈交流'),
  communicationPurpose: { label: '座谈交流目的' },
  invitedLeader: { label: '已邀请接待领导' },
  isSigningCeremony: yesOrNo('是否有签约仪式'),
  communicationRemark: coded('座谈交流其他说明', '仅参观', '仅旅游', '其他园区座谈交流'),
  subsequentTripType: coded('后续行程', '返程', '其他活动'),
  arrivalType1: coded('交通方式', ...transport),
  activityTypeName: {
    label: '活动类型',
    picked: { from: 'activity_type', codeField: 'activityType', multiple: true },
  },
}

/** Whether a hotel is too dear for visitors of this reception level. */
export const exceedsStandard = (hotelName = '', level = '') =>
  ['枫屿会馆', '澄湾国际酒店'].includes(hotelName) && !['V1', 'V特'].includes(level)

/** Chosen texts as they show. They are stored with commas between them. */
export const listed = (texts: unknown) => String(texts ?? '').replaceAll(',', '、')

export function answerText(entry: Itinerary, field: AskedField) {
  if (field === 'mealType')
    return mealsOf(entry)
      .map(one => one.name)
      .join('、')
  const { choices, picked } = controls[field]
  if (picked?.multiple) return listed(entry[field])
  return choices ? choices.find(one => one.value === entry[field])?.label : entry[field]
}

/** Keeps the rows of these meals, with at least one for each, and removes those of the others. */
function keepRows(entry: Itinerary, kept: number[]) {
  for (const { meal, code } of meals) {
    const isKept = kept.includes(code)
    const rows = `${meal}List` as const
    restoreOrEmpty(isKept, entry, { [rows]: [] })
    if (isKept && !entry[rows]?.length) entry[rows] = [newMealRow(meal)]
  }
}

export function chooseMeals(entry: Itinerary, chosen: number[]) {
  entry.mealType = chosen
  keepRows(entry, chosen)
}

/** Enters an answer, with what follows from it. */
export function answer(entry: Itinerary, field: AskedField, value: unknown) {
  Object.assign(entry, { [field]: value })
  if (field === 'isArrangeMeal') {
    restoreOrEmpty(value === 1, entry, { mealType: [], lunchList: [], dinnerList: [] })
    restoreOrEmpty(value !== 1, entry, { mealRemark: '' })
    if (value !== 1) return
    if (!Array.isArray(entry.mealType)) entry.mealType = []
    keepRows(entry, [1, 2])
  } else if (field === 'activityTypeName') {
    if (!hasOtherActivity(entry)) delete entry.customActivityTypes
    else if (!entry.customActivityTypes?.length) entry.customActivityTypes = ['']
  }
}

type Stay = Pick<BasicInfo, 'arriveTime' | 'returnTime'>
const isDuring = ({ arriveTime, returnTime }: Stay, day = '') =>
  Boolean(arriveTime) && day >= arriveTime! && (!returnTime || day <= returnTime)

/** Follows a change of the stay: entries move to the new day of arrival, and meals outside the stay lose their day. */
export function followStay(entries: Itinerary[], before: Stay, after: Stay) {
  const stays = (day?: string) => !isDuring(before, day) || isDuring(after, day)
  for (const entry of entries) {
    const asksForArrival = questionsOf(entry).some(({ field }) => field === 'arrivalDate')
    const isPlanned = entry.arrivalDate && entry.arrivalDate !== before.arriveTime && stays(entry.arrivalDate)
    if (asksForArrival && !isPlanned) entry.arrivalDate = after.arriveTime
    for (const { meal } of meals)
      for (const row of entry[`${meal}List`] ?? [])
        if (!stays(row[`${meal}MealTime`])) row[`${meal}MealTime`] = ''
  }
}
