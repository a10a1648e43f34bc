import { pick } from 'es-toolkit'
import { customerTypes } from '@/api/customerBook'
import type { CompetitorAnalysis, CustomerSource, EarlierForm, Procurement } from '@/api/earlierCustomers'
import type { DecisionMaker } from '@/api/flatVisits'
import { checksOfCard, type Check } from '@/utils/checks'
import { isEmpty, isNotEmpty } from '@/utils/form'
import { asRead } from '@/utils/format'
import { isPhoneNumber } from '@/utils/phoneNumbers'
import { emptyRegion } from '@/utils/regions'
import { regValid } from '@/utils/validate'
import { isActivity, isReferral } from './fields'

/** Landlines count too. */
const isKnownPhone = (text: unknown = '') => regValid(text, 'phone') || isPhoneNumber(text)
const isElevenDigits = (text: unknown) => /^\d{11}$/.test(String(text))

/** Which texts count as a person's phone number and name. */
interface PersonRules {
  isPhone: (text: unknown) => boolean
  isName: (text: unknown) => boolean
}
const atHome: PersonRules = {
  isPhone: isKnownPhone,
  /** Chinese, also with rare characters, or with a dot between its parts: 阿依古丽·买买提. */
  isName: text => /^(?=..)\p{Script=Han}{1,10}([·•・.]\p{Script=Han}{1,10})*$/u.test(asRead(String(text))),
}
/** Each country has its own numbers and names. */
export const abroad: PersonRules = {
  isPhone: (text = '') => /^[+\d(][\d ().-]{4,}$/.test(String(text)),
  isName: () => true,
}
const hasRegion = (form: EarlierForm) => form.province || form.provinceName

export const blankSource = (): CustomerSource => ({
  source: '',
  bizId: '',
  activityName: '',
  acitivityOrgName: '',
  acitivityType: '',
  acitivityStartTime: '',
  referrerName: '',
  referrerPhone: '',
  referrerTime: '',
  referrerOrderNo: '',
})

export const blankMaker = (): DecisionMaker => ({ name: '', phone: '', role: '', wechatNum: '' })

export const blankProcurement = (): Procurement => ({
  predictBuyCarId: '',
  predictBuyCarName: '',
  buyNum: '',
  predictBuyTime: '',
})

export const blankForm = (): EarlierForm => ({
  name: '',
  phone: '',
  type: String(customerTypes.P),
  wechatNum: '',
  ...emptyRegion,
  address: '',
  fullAddress: '',
  level: '',
  orgName: '',
  orgTrade: '',
  orgPeopleNum: '',
  orgSale: '',
  decisionMakers: [],
  sources: [],
  labels: [],
  remark: '',
})

// The forms and the page with the stages check only the last card of a list.

/** Turns the checks of a card into checks of a list, which look at its last card. `number` is the card's position from 1. */
const ofLast =
  <Row>(checksOf: (row: Row, person: PersonRules, number: number) => Check[]) =>
  (rows: Row[], person = atHome) =>
    rows.slice(-1).flatMap(row => checksOf(row, person, rows.length))

const sourceChecks = (row: CustomerSource): Check[] => [
  [isEmpty(row.source), '客户来源不能为空'],
  [isActivity(row) && !row.activityName, '活动名称不能为空'],
]

export const lastSourceChecks = ofLast<CustomerSource>((row, { isPhone, isName }, number) => [
  ...sourceChecks(row),
  ...checksOfCard(`客户来源${number}`, [
    [isReferral(row) && isEmpty(row.referrerName), '请输入推荐人名称'],
    [isReferral(row) && !isName(row.referrerName), '推荐人名称输入有误'],
    [isReferral(row) && isEmpty(row.referrerPhone), '请输入推荐人电话'],
    [isReferral(row) && !isPhone(row.referrerPhone), '推荐人电话输入有误'],
  ]),
])

export const lastMakerChecks = ofLast<DecisionMaker>(({ name, phone, role }, { isPhone, isName }, number) =>
  checksOfCard(`决策者${number}`, [
    [isEmpty(name), '购车决策者姓名不能为空', '客户姓名'],
    [!isName(name), '购车决策者姓名输入有误', '客户姓名'],
    [isEmpty(phone), '购车决策者手机号不能为空', '客户手机号'],
    [!isPhone(phone), '购车决策者手机号输入有误', '客户手机号'],
    [isEmpty(role), '购车决策者职务不能为空', '客户职务'],
  ]),
)

/** The differences between the two forms for a new customer, beside the fields of a decision maker. */
export const formRules = {
  create: {
    person: atHome,
    checks: (form: EarlierForm): Check[] => [
      [isEmpty(form.name), '请输入客户姓名'],
      [isEmpty(form.phone), '请输入手机号不能为空', '客户电话'],
      [!hasRegion(form), '请选择省市区'],
      [isEmpty(form.type), '请选择客户类型'],
    ],
  },
  newCreate: {
    person: { ...atHome, isPhone: isElevenDigits },
    checks: (form: EarlierForm, { isPhone }: PersonRules): Check[] => [
      [isEmpty(form.name) && isEmpty(form.orgName), '请输入客户名称或公司名称'],
      [isEmpty(form.phone), '请输入手机号', '客户电话'],
      [!isPhone(form.phone), '请输入正确手机号', '客户电话'],
      [!hasRegion(form), '请选择省市区'],
      [isEmpty(form.address), '请填写详细地址'],
    ],
  },
}

export type FormVariant = keyof typeof formRules

/** Returns the checks with the positions of their tabs. `person` is for a market with other numbers and names than the mainland's. */
export function formChecks(form: EarlierForm, variant: FormVariant, person?: PersonRules) {
  const { checks, person: own } = formRules[variant]
  return [
    [0, checks(form, person ?? own)],
    [2, lastMakerChecks(form.decisionMakers, person ?? own)],
    [1, lastSourceChecks(form.sources, person)],
  ] satisfies [tab: number, checks: Check[]][]
}

// The detail page checks every card.

export const headChecks = (form: EarlierForm, { isPhone } = atHome): Check[] => [
  [isEmpty(form.name), '客户姓名不能为空'],
  [isEmpty(form.phone), '客户电话不能为空'],
  [isEmpty(form.province), '省市区不能为空'],
  [isEmpty(form.address), '详细地址不能为空'],
  [isEmpty(form.type), '客户类型不能为空'],
  [!isPhone(form.phone), '请输入正确的手机号', '客户电话'],
]

export const sourceListChecks = (rows: CustomerSource[], { isPhone, isName } = atHome) =>
  rows.flatMap((row, index) => [
    ...sourceChecks(row),
    ...checksOfCard(`客户来源${index + 1}`, [
      [isReferral(row) && row.referrerName && !isName(row.referrerName), '推荐人名称输入有误'],
      [isReferral(row) && row.referrerPhone && !isPhone(row.referrerPhone), '推荐人电话输入有误'],
    ]),
  ])

export const makerListChecks = (rows: DecisionMaker[], { isPhone, isName } = atHome) =>
  rows.flatMap(({ name, role, phone }, index) =>
    checksOfCard(`决策者${index + 1}`, [
      [isEmpty(name), '决策者姓名不能为空', '客户姓名'],
      [!isName(name), '决策者姓名输入有误', '客户姓名'],
      [isEmpty(role), '决策者角色不能为空', '客户角色'],
      [isEmpty(phone), '决策者手机号不能为空', '客户手机号'],
      [!isPhone(phone), '决策者手机号输入有误', '客户手机号'],
    ]),
  )

/** Returns a source for a save: an activity with its `bizId`, any other with its referrer. */
function sourceToSend(row: CustomerSource): CustomerSource {
  const referral = pick(isActivity(row) ? blankSource() : row, [
    'referrerName',
    'referrerPhone',
    'referrerTime',
    'referrerOrderNo',
  ])
  return { source: row.source, bizId: isActivity(row) ? row.bizId : '', ...referral }
}

/** Returns the request of the detail page. `gap` stands between the region and the street. */
export const detailToSend = <Form extends EarlierForm>(form: Form, gap: string): Form => ({
  ...form,
  sources: form.sources.map(sourceToSend),
  fullAddress: [form.provinceName, form.cityName, form.areaName, gap, form.address].join(''),
})

// The page with the stages has one purchase time, `buyTime`, for all procurements.

const truckChecks = ofLast<Procurement>(({ predictBuyCarId, buyNum }) => [
  [isEmpty(predictBuyCarId), '请选择购车车型'],
  [!(Number(buyNum) > 0), '请输入购车数量'],
])

/** Whether the user has entered anything in the row. */
const isBegun = ({ predictBuyCarId, buyNum }: Procurement) =>
  isNotEmpty(predictBuyCarId) || isNotEmpty(buyNum)
const isAnalysed = (row: CompetitorAnalysis) => Object.values(row).some(isNotEmpty)

/** Returns the checks before another procurement is added. Those of a save are `stagedChecks`. */
export const procurementChecks = (rows: Procurement[], buyTime: string): Check[] => [
  [rows.length && !buyTime, '请选择预计购车时间'],
  ...truckChecks(rows),
]

export const competitorChecks = ofLast<CompetitorAnalysis>(row => [
  [!isAnalysed(row), '请填写完毕后再新增竞品分析'],
])

const untimedChecks = ofLast<Procurement>(row => [[isBegun(row), '请选择购车时间']])

/** Returns the checks by the names of the page's tabs. */
export const stagedChecks = (
  form: EarlierForm,
  buyTime: string,
  person = atHome,
): [tab: string, checks: Check[]][] => [
  ['公司信息', [[!hasRegion(form), '请选择省市区地址']]],
  ['客户来源', lastSourceChecks(form.sources, person)],
  ['购车决策者', lastMakerChecks(form.decisionMakers, person)],
  ['客户需求', (buyTime ? truckChecks : untimedChecks)(form.procurements ?? [])],
]

/** Returns the request of the page with the stages, without empty rows. */
export const stagedToSend = <Form extends EarlierForm>(form: Form, buyTime: string): Form => ({
  ...form,
  procurements: form.procurements?.filter(isBegun).map(one => ({ ...one, predictBuyTime: buyTime })),
  competitiveness: form.competitiveness?.filter(isAnalysed),
})
