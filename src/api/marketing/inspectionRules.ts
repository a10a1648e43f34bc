// What the steps of a factory visit's application ask for. The back-end refuses a submission by the same rules.
import { checksOfCard, type Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { sumOf } from '@/utils/money'
import { isBareMobile } from '@/utils/phoneNumbers'
import {
  visitReasons,
  type BasicInfo,
  type BudgetEntry,
  type InspectionFeedback,
  type Visitor,
} from './returnToCompanyInspection'

export const receptionLevels = ['V特', 'V1', 'V2', '普通级']
export const government = '政府单位'
/** Whether the visiting companies are typed, not chosen from the user's customers. */
export const hasTypedCompanies = (info: BasicInfo) =>
  info.visitType === visitReasons.inspection && info.receptionFeeLevelName === government

export function basicChecks(info: BasicInfo): Check[] {
  const isOrder = info.visitType === visitReasons.order
  const isInspection = info.visitType === visitReasons.inspection
  return [
    [!isOrder && !isInspection, '请选择来访类型'],
    [isOrder && !(Number(info.intentionCarNum) >= 1), '请输入意向购车台数'],
    [isInspection && isEmpty(info.receptionFeeLevel), '请选择接待费顶级类型', '接待费定级类型'],
    [isInspection && isEmpty(info.receptionFeeLevelDetail), `请选择${info.receptionFeeLevelName}`],
    [!info.customerList.length, '请添加来访公司', ''],
    ...info.customerList.flatMap((company, index): Check[] => [
      // A typed name may be left from another reason for the visit. Only a chosen company has an id.
      [
        isEmpty(hasTypedCompanies(info) ? company.customerName : company.customerId),
        `请选择来访公司${index + 1}`,
      ],
      [isEmpty(company.customerType1), `请选择来访公司${index + 1}的接待级别`, '接待级别'],
    ]),
    [isEmpty(info.visitBackground), '请填写来访背景/考察目的'],
    [isEmpty(info.companyInfoSupplement), '请填写来访公司信息补充'],
    [isEmpty(info.arriveTime), '请选择拜访时间', '抵达时间'],
    [isEmpty(info.returnTime), '请选择返程时间'],
    [info.returnTime! < info.arriveTime!, '返程时间不能早于抵达时间', '返程时间'],
    [isEmpty(info.needAssignReception), '请选择是否需要接送车'],
    [isEmpty(info.accompanyLeader), '请输入申请陪同领导'],
  ]
}

export const visitorsChecks = (visitors: Visitor[]): Check[] => [
  ...visitors.flatMap((one, index) => {
    const who = `第${index + 1}位来访人员`
    return checksOfCard(`来访人员${index + 1}`, [
      [isEmpty(one.companyName), `请选择${who}的公司`, '所属公司'],
      [isEmpty(one.visitorName), `请填写${who}的姓名`],
      [isEmpty(one.phone), `请填写${who}的联系电话`],
      [!isBareMobile(one.phone), `${who}的联系电话格式错误`],
      [isEmpty(one.gender), `请选择${who}的性别`],
      [isEmpty(one.position), `请填写${who}的职称`, '职务'],
      [isEmpty(one.decisionType) || isEmpty(one.decisionTypeName), `请选择${who}的决策类型`],
      [isEmpty(one.isMainGuest), `请选择${who}是否为主宾`, '是否主宾'],
    ])
  }),
  [!visitors.length, '请至少添加一位来访人员'],
  [visitors.filter(one => one.isMainGuest === 1).length !== 1, '请设置一位主宾', '是否主宾'],
]

/** "午宴2", or "午宴" where it is the only row. */
export const numbered = (name: string, index: number, rows: unknown[]) =>
  rows.length > 1 ? `${name}${index + 1}` : name

// The budget

/** How many of the maker's people come along, as far as they are named. */
export const escortCount = ({ accompanyLeader = '' }: BasicInfo) =>
  accompanyLeader.match(/[^、,，\s]+/g)?.length ?? 0

/** The applicant has added the item, which isn't in the dictionary. */
export const isAdded = ({ budgetItem }: BudgetEntry) => String(budgetItem) === '0'
export const appliedSum = (entries: BudgetEntry[]) => sumOf(entries, one => one.applyAmount)

export const budgetChecks = (entries: BudgetEntry[]): Check[] => [
  ...entries.flatMap((one): Check[] => [
    [!(Number(one.applyAmount ?? 0) >= 0), '请填写正确的金额格式'],
    [isAdded(one) && isEmpty(one.budgetItemName), '请输入新增费用的项目名称'],
  ]),
  [appliedSum(entries) <= 0, '请至少填写一项预算金额'],
]

/** The most that an item may cost: yuan for each visitor, and maybe for each escort; or something in kind. */
export const costStandard: { item: string; each?: number; withEscorts?: true; inKind?: string }[] = [
  { item: '酒店', each: 1100 },
  { item: '宴请', each: 500, withEscorts: true },
  { item: '正餐', each: 300, withEscorts: true },
  { item: '酒水', inKind: '2瓶' },
  { item: '接/送用车费', inKind: '奔驰商务车' },
  { item: '礼品', each: 800 },
  { item: '娱乐', each: 2800 },
  { item: '旅游', each: 1500 },
]

/** What the customer is asked after his visit. */
export const surveyQuestions = [
  '您对本次接待的整体安排是否满意？',
  '您对接待人员的服务是否满意？',
  '您对展厅、厂房、换电站及加氢站的环境和服务是否满意？',
  '您对用餐（卫生、服务、菜品质量和口味）是否满意？',
  '您对安排的酒店（服务、设施、环境、位置）是否满意？',
  '您对会议室（环境、服务、茶水）是否满意？',
  '您对接待车辆（内外整洁）及司机的服务是否满意？',
  '您对接机、时间安排及行程衔接是否满意？',
]
export const longestSuggestion = 500

export const feedbackChecks = ({
  hasReimbursement,
  expenseList,
  surveyAnswers,
}: InspectionFeedback): Check[] => [
  ...(hasReimbursement === '1' ? expenseList : []).flatMap(({ name, amount }): Check[] => [
    [isEmpty(name), '请填写项目名称'],
    [!(Number(amount) >= 0), '请填写正确的金额格式', `${name}垫付费用`],
  ]),
  ...surveyQuestions.map((question, index): Check => [
    !surveyAnswers[index],
    `请回答第${index + 1}题`,
    `${index + 1}${question}`,
  ]),
]
