/*
 * Describes as data which rows the forms for customers, sources, decision makers, needs and
 * competitors show, in what order and with which wording. Each array is typed by the record it
 * edits, so a key that the record lacks doesn't compile. A field's `when` and `onChoice` get the
 * row itself, which lets one choice show, hide or change other fields. Lists for several pages are
 * put together from shared pieces by spreading, where the later property wins. The checks are in
 * rules.ts, which shares `isActivity` and `isReferral` with these fields.
 */
import { isWeaker } from '@/api/customerBook'
import type { DictItem } from '@/api/dictionary'
import {
  sourceKinds,
  type CompetitorAnalysis,
  type CustomerSource,
  type EarlierForm,
  type Procurement,
} from '@/api/earlierCustomers'
import type { DecisionMaker } from '@/api/flatVisits'

/** A row of a form, as `FieldRows` draws it. */
export interface Field<Row> {
  key: keyof Row & string
  label: string
  /** By default one line to type, or a choice from the dictionary. An activity is chosen on another page. */
  kind?: 'tel' | 'number' | 'long' | 'date' | 'activity'
  dictionary?: string
  /** Returns whether an entry of the dictionary can be chosen. By default all can. */
  isOffered?: (entry: DictItem) => boolean
  /** Changes other fields after a choice. */
  onChoice?: (row: Row, entry: DictItem) => void
  /** By default it asks for the label. */
  placeholder?: string
  /** Only shows the star: the page's checks decide what is missing. */
  required?: boolean
  readOnly?: boolean
  maxlength?: number
  /** Returns whether the row is shown. By default it always is. */
  when?: (row: Row) => unknown
}

const required = true

// The customer

export const personFields: Field<EarlierForm>[] = [
  { key: 'name', label: '客户姓名', required, maxlength: 50 },
  { key: 'phone', label: '客户电话', kind: 'tel', required },
  { key: 'wechatNum', label: '微信号' },
  { key: 'type', label: '客户类型', dictionary: 'customer_type', required },
  { key: 'level', label: '客户等级', dictionary: 'customer_level' },
]

/**
 * None has a star, although the `newCreate` rules accept a company name in place of the customer's
 * name.
 */
export const companyFields: Field<EarlierForm>[] = [
  { key: 'orgName', label: '公司名称', maxlength: 50 },
  { key: 'orgTrade', label: '所属行业', dictionary: 'org_trade' },
  { key: 'orgPeopleNum', label: '公司人数', dictionary: 'org_people_num' },
  { key: 'orgSale', label: '销售规模', dictionary: 'org_sale' },
]

export const remarkFields: Field<EarlierForm>[] = [
  { key: 'remark', label: '备注', kind: 'long', maxlength: 300 },
]

// Sources

const isOfKind = (kind: string) => (row: CustomerSource) => String(row.source) === kind
/**
 * The source is compared as text, because rows hold it as a number or a string: 4 and '4' are both
 * an activity. An unset source becomes 'undefined' and matches no kind. The checks and pickers use
 * the same two tests, so a field that is hidden isn't asked for.
 */
export const isActivity = isOfKind(sourceKinds.activity)
export const isReferral = isOfKind(sourceKinds.referral)

const source: Field<CustomerSource> = {
  key: 'source',
  label: '客户来源',
  dictionary: 'customer_source',
  // Compares the entry's text, not its code, so renaming either entry in the dictionary removes it
  // from the choice. It limits only new choices: a row that already holds a referral still shows
  // its referrer fields.
  isOffered: ({ dicValue }) => ['活动', '其它'].includes(dicValue),
  required,
}

/** Returns a field that the chosen activity fills in. */
const aboutActivity = (field: Field<CustomerSource>): Field<CustomerSource> => ({
  readOnly: true,
  // The value itself decides, so an activity without, say, an organizer leaves no empty row. As
  // `field` is spread last, its own `when` replaces this one.
  when: row => isActivity(row) && row[field.key],
  ...field,
})

/** Returns the fields of a source for the pages that differ only in these labels. */
function sourceFieldsWith({ activity, time, referrer }: Record<'activity' | 'time' | 'referrer', string>) {
  // Replaces the `when` of `aboutActivity`: once an activity has a name, its type and time are
  // shown even if they are empty.
  const ofChosen = { required, when: (row: CustomerSource) => isActivity(row) && row.activityName }
  return [
    source,
    {
      key: 'activityName',
      label: activity,
      kind: 'activity',
      placeholder: '请选择活动',
      required,
      when: isActivity,
    },
    aboutActivity({ key: 'acitivityType', label: '公司行业', dictionary: 'org_trade', ...ofChosen }),
    aboutActivity({ key: 'acitivityStartTime', label: time, kind: 'date', ...ofChosen }),
    { key: 'referrerName', label: referrer, placeholder: '请输入推荐人名称', required, when: isReferral },
    { key: 'referrerPhone', label: '推荐人电话', kind: 'tel', required, when: isReferral },
    { key: 'referrerTime', label: '推荐时间', kind: 'date', when: isReferral },
  ] satisfies Field<CustomerSource>[]
}

/**
 * An unchosen source isn't an activity either, so `row.source` must be tested first to keep the
 * referrer hidden until a choice is made.
 */
const hasReferrer = (row: CustomerSource) => row.source && !isActivity(row)

/**
 * `form` and `stages` have the same fields under different labels. `detail` has its own list,
 * which adds the organizer and the order number, and shows a referrer's name and time for any
 * source but an activity.
 */
export const sourceFields: Record<'form' | 'stages' | 'detail', Field<CustomerSource>[]> = {
  form: sourceFieldsWith({ activity: '活动', time: '活动时间', referrer: '推荐人名称' }),
  stages: sourceFieldsWith({ activity: '内容', time: '时间', referrer: '推荐人姓名' }),
  detail: [
    source,
    {
      key: 'activityName',
      label: '活动名称',
      kind: 'activity',
      placeholder: '请输入活动名称',
      required,
      when: isActivity,
    },
    aboutActivity({ key: 'acitivityOrgName', label: '组织活动公司名称' }),
    aboutActivity({ key: 'acitivityType', label: '活动类型', dictionary: 'activity_type' }),
    aboutActivity({ key: 'acitivityStartTime', label: '活动开始时间', kind: 'date' }),
    { key: 'referrerName', label: '推荐人名称', required, when: hasReferrer },
    { key: 'referrerPhone', label: '推荐人电话', kind: 'tel', when: isReferral },
    { key: 'referrerTime', label: '推荐时间', kind: 'date', when: hasReferrer },
    {
      key: 'referrerOrderNo',
      label: '推荐单号',
      required,
      maxlength: 20,
      when: isOfKind(sourceKinds.referralOrder),
    },
  ],
}

// Decision makers

const subScene = { key: 'remark', label: '子场景公司名称' } as const
const name = { key: 'name', label: '客户姓名', required } as const
/**
 * Has no label, like `role`, because the pages word it differently. `Field` requires one, so a
 * list that spreads this without adding a label doesn't compile. `as const` keeps `key` and `kind`
 * as literals, which `Field` needs.
 */
const phone = { key: 'phone', kind: 'tel', placeholder: '请输入客户手机号', required } as const
const wechat = { key: 'wechatNum', label: '微信', placeholder: '请输入客户微信号' } as const
const role = { key: 'role', dictionary: 'customer_role', required } as const

const makerFieldsOfForms: Field<DecisionMaker>[] = [
  name,
  { ...phone, label: '手机' },
  wechat,
  { ...role, label: '客户职责', placeholder: '请选择客户职务' },
]

/**
 * The order within each list is the order of the rows. The spread pieces are copied, so a label or
 * `maxlength` added for one page doesn't reach the others.
 */
export const makerFields: Record<'create' | 'newCreate' | 'detail' | 'stages', Field<DecisionMaker>[]> = {
  create: makerFieldsOfForms,
  newCreate: [subScene, ...makerFieldsOfForms, { key: 'makerRemark', label: '备注' }],
  detail: [
    name,
    { ...role, label: '客户角色' },
    { ...phone, label: '手机号' },
    { ...wechat, label: '微信号', maxlength: 20 },
  ],
  stages: [
    subScene,
    name,
    { ...phone, label: '联系方式' },
    wechat,
    { ...role, label: '客户职务' },
    { key: 'buyerRole', label: '买家角色', dictionary: 'buyer_role' },
    { key: 'standpoint', label: '客户立场', dictionary: 'standpoint' },
  ],
}

// Needs and competitors

export const demandFields: Field<EarlierForm>[] = [
  { key: 'lineOperated', label: '主要运营路线', dictionary: 'line_operated' },
  { key: 'overload', label: '是否超载', dictionary: 'overload' },
  { key: 'paymentMethod', label: '付款方式', dictionary: 'payment_method' },
  { key: 'purchasingProcess', label: '采购流程', maxlength: 200 },
  { key: 'purchaseDemands', label: '采购诉求', maxlength: 200 },
  { key: 'purchaseBudget', label: '采购预算', maxlength: 200 },
  { key: 'deliveryDemands', label: '交期诉求', maxlength: 200 },
  { key: 'otherDemands', label: '其他诉求', maxlength: 200 },
]

/**
 * Has no field for the purchase time: the page with the stages keeps one time for all rows, and
 * `stagedToSend` writes it into each.
 */
export const procurementFields: Field<Procurement>[] = [
  {
    key: 'predictBuyCarId',
    label: '购车车型',
    dictionary: 'intentionTruck',
    // Keeps the truck's name in step with its id. Without this a row would be sent with the new id
    // and the old name.
    onChoice: (row, { dicValue }) => (row.predictBuyCarName = dicValue),
  },
  { key: 'buyNum', label: '购车数量', kind: 'number', maxlength: 5 },
]

/**
 * Each entry gives the prefix of two keys, the label, and two words for the placeholders.
 * 'product' leads to `productCompetitiveness` and `productCompetitivenessReason`. Without `as
 * const` the prefixes would be plain strings and the keys wouldn't compile.
 */
const strengths = [
  ['product', '产品竞争力', '产品', '较强'],
  ['service', '服务方案竞争', '服务方案', '较强'],
  ['financial', '金融方案竞争', '金融方案', '较弱'],
  ['customer', '客户关系竞争', '客户关系', '较强'],
] as const

/**
 * Comes to ten fields: the name, four pairs of a choice with its reason, and one closing text.
 */
export const competitorFields: Field<CompetitorAnalysis>[] = [
  { key: 'competitivenessName', label: '竞品名称' },
  ...strengths.flatMap(([side, label, subject, how]): Field<CompetitorAnalysis>[] => [
    {
      key: `${side}Competitiveness`,
      label,
      dictionary: 'product_competitiveness',
      placeholder: `请选择${subject}竞争力(相比Korvel产品)`,
      // A reason belongs to the choice it was typed for. If it weren't emptied, it could stay in
      // the row while its field is hidden, and be sent.
      onChoice: row => (row[`${side}CompetitivenessReason`] = ''),
    },
    {
      key: `${side}CompetitivenessReason`,
      label: `竞争力${how}原因`,
      kind: 'long',
      placeholder: `请输入相比Korvel产品,其他${subject}竞争力${how}原因`,
      // Looks at the choice just before it, so the reason appears or goes as soon as that choice
      // changes.
      when: row => isWeaker(row[`${side}Competitiveness`]),
    },
  ]),
  {
    key: 'otherCompetitivenessReason',
    label: '产品较强原因',
    kind: 'long',
    placeholder: '请输入相比Korvel产品,其他较强产品及原因',
  },
]
