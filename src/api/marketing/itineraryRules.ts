// What a factory visit's itinerary asks for, entry by entry.
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { numbered } from './inspectionRules'
import type { Itinerary, ItineraryAnswer, ItineraryText, Meal, MealRow } from './returnToCompanyInspection'

/** The kinds of entries, by the names of their types. */
const kinds = {
  arrival: /^到达澄湾$/,
  hotel: /酒店/,
  meals: /^(园区)?用餐$/,
  visit: /^参观$/,
  discussion: /^座谈交流$/,
  followUp: /^后续行程$/,
}
type Kind = keyof typeof kinds

export const nameOf = (entry: Itinerary) => entry.itineraryTypeName || entry.type || ''
const kindOf = (entry: Itinerary) =>
  (Object.keys(kinds) as Kind[]).find(kind => kinds[kind].test(nameOf(entry)))

/** The fields that an entry can ask for. */
export type AskedField =
  | ItineraryAnswer
  | Exclude<ItineraryText, 'id' | 'hotel' | 'visitItems' | 'carModel' | 'activityType'>
  | 'mealType'

/** A field, what is said while it is empty, and the further questions after each of its answers. */
type Question = [field: AskedField, missing: string, further?: Record<number, Question[]>]

const questions: Record<Kind, Question[]> = {
  arrival: [
    ['arrivalDate', '请选择到达澄湾的时间'],
    ['arrivalTimePeriod', '请选择到达澄湾的时间段'],
    ['arrivalType', '请选择到达站点'],
  ],
  hotel: [
    [
      'isBookHotel',
      '请选择是否预订酒店',
      { 1: [['hotelName', '请选择酒店']], 0: [['hotelRemark', '请选择酒店其他说明']] },
    ],
  ],
  meals: [
    [
      'isArrangeMeal',
      '请选择是否安排外部餐厅',
      { 1: [['mealType', '请选择用餐类型']], 0: [['mealRemark', '请选择用餐其他说明']] },
    ],
    [
      'isParkMeal',
      '请选择是否园区用餐',
      { 1: [['invitedLeader1', '请输入已邀请接待领导']], 0: [['parkMealRemark', '请选择园区用餐其他说明']] },
    ],
  ],
  visit: [
    [
      'isVisit',
      '请选择是否参观',
      {
        1: [
          ['visitItemsName', '请选择参观项目'],
          ['isTestDrive', '请选择是否试乘试驾', { 1: [['carModelName', '请选择试驾车型']] }],
          [
            'hasOtherParkItinerary',
            '请选择是否有其他园区行程',
            { 1: [['otherParkItems', '请输入其他园区项目']] },
          ],
        ],
        0: [['visitItemsRemark', '请选择参观其他说明']],
      },
    ],
  ],
  discussion: [
    [
      'isCommunication',
      '请选择是否座谈交流',
      {
        1: [
          ['communicationPurpose', '请输入座谈交流目的'],
          ['invitedLeader', '请输入已邀请接待领导'],
          ['isSigningCeremony', '请选择是否有签约仪式'],
        ],
        0: [['communicationRemark', '请选择座谈交流其他说明']],
      },
    ],
  ],
  followUp: [
    [
      'subsequentTripType',
      '请选择后续行程',
      { 1: [['arrivalType1', '请选择交通方式']], 2: [['activityTypeName', '请选择活动类型']] },
    ],
  ],
}

/** What an entry asks, by its kind and its answers so far. */
export function questionsOf(entry: Itinerary) {
  const unfold = ([field, missing, further]: Question): { field: AskedField; missing: string }[] => [
    { field, missing },
    ...(isEmpty(entry[field]) ? [] : (further?.[Number(entry[field])] ?? [])).flatMap(unfold),
  ]
  const kind = kindOf(entry)
  return kind ? questions[kind].flatMap(unfold) : []
}

export const meals: { meal: Meal; code: number; name: string }[] = [
  { meal: 'lunch', code: 1, name: '午宴' },
  { meal: 'dinner', code: 2, name: '晚宴' },
]

/** The chosen meals, whichever way the entry holds them. */
export const mealsOf = ({ mealType }: Itinerary) =>
  meals.filter(({ code }) =>
    Array.isArray(mealType) ? mealType.includes(code) : mealType === 0 || mealType === code,
  )

export const hasOtherActivity = (entry: Itinerary) =>
  Boolean(entry.activityTypeName?.split(',').includes('其他'))

/** The rows of one meal have different days. */
export const isDayTaken = (row: MealRow, rows: MealRow[], meal: Meal, day?: string) =>
  rows.some(other => other !== row && other[`${meal}MealTime`] === day)

const mealChecks = (entry: Itinerary) =>
  mealsOf(entry).flatMap(({ meal, name }): Check[] => [
    [!entry[`${meal}List`]?.length, `请添加${name}安排`],
    ...(entry[`${meal}List`] ?? []).flatMap((row, index, rows): Check[] => [
      [isEmpty(row[`${meal}MealTime`]), `请选择${numbered(name, index, rows)}时间`],
      [isDayTaken(row, rows, meal, row[`${meal}MealTime`]), `${name}时间 ${row[`${meal}MealTime`]} 已存在`],
      [isEmpty(row[`${meal}RestaurantNameDesc`]), `请选择${numbered(name, index, rows)}餐厅`],
    ]),
  ])

const otherActivityChecks = ({ customActivityTypes: texts }: Itinerary) =>
  (texts?.length ? texts : ['']).map((text, index, all): Check => [
    isEmpty(text),
    `请输入${numbered('其他活动', index, all)}类型`,
  ])

const entryChecks = (entry: Itinerary) =>
  questionsOf(entry).flatMap(({ field, missing }): Check[] => {
    if (field === 'mealType') return [[!mealsOf(entry).length, missing], ...mealChecks(entry)]
    if (field === 'activityTypeName' && hasOtherActivity(entry)) return otherActivityChecks(entry)
    return [[isEmpty(entry[field]), missing]]
  })

export const itineraryChecks = (entries: Itinerary[]): Check[] => [
  [!entries.length, '请至少添加一个行程安排'],
  ...entries.flatMap(entryChecks),
]
