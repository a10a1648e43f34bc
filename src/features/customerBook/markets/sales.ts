import { customerCates, formFields } from '@/api/customerBook'
import { salesBook, salesDictionaries } from '@/api/marketing/crm'
import { photoStores } from '@/api/uploads'
import {
  assistants,
  natureAndRegion,
  poolLines,
  region,
  sceneLine,
  sourceAndOwner,
} from '@/features/customerBook/cards/cardLines'
import { mainlandChecks, mainlandRows } from '@/features/customerBook/contacts'
import type { CustomerForm } from '@/features/customerBook/customerForm'
import {
  identityChecks,
  isFixedFor,
  sceneNameChecks,
  whenRequired,
} from '@/features/customerBook/fieldChecks'
import { addressOf, takeStreet, type FieldCheck, type Market } from '@/features/customerBook/market'

const blankCompanyFacts = () => ({
  /** The company's registration, for the central CRM. */
  creditNo: '',
  electricityStock: '',
})

const formOnlyFields = {
  creditNo: '',
  onlineMarketName: '',
  customerPropertyName: '',
  /** The lead that becomes this customer. */
  clueNum: '',
}

export type SalesForm = CustomerForm & typeof formFields.sales & typeof formOnlyFields

const { scene, fleet, person, dealer } = customerCates
const companies = [scene, fleet, dealer]
const all = [...companies, person]

const checks: FieldCheck<SalesForm>[] = [
  whenRequired('name', form => !form.name, '请输入客户姓名', [person]),
  ...identityChecks([person], companies),
  whenRequired('orgNature', form => !form.orgNatureName, '请选择公司性质', companies),
  {
    field: 'onlineMarket',
    categories: companies,
    fails: form => !form.onlineMarketName,
    text: '请选择上市公司',
  },
  whenRequired('orgTrade', form => !form.orgTradeName, '请选择行业地位', companies),
  whenRequired('orgSale', form => !form.orgSaleName, '请选择公司规模', companies),
  whenRequired('orgBuyNum', form => !form.orgBuyNum, '请选择采购额', companies),
  {
    field: 'sceneType',
    page: 'add',
    categories: [scene, fleet],
    fails: form => !form.sceneTypeName,
    text: '请选择场景类型',
  },
  { field: 'sceneType', page: 'edit', fails: form => !form.sceneTypeName, text: '请选择场景类型' },
  ...sceneNameChecks([scene, dealer]),
  whenRequired('source', form => !form.sourceName, '请选择客户来源'),
  { field: 'type', page: 'add', ifRequired: true, fails: form => !form.typeName, text: '请选择客户分类' },
  whenRequired('region', form => !addressOf(salesMarket, form).provinceName, '请选择省市区'),
  whenRequired('address', form => !addressOf(salesMarket, form).address, '请输入详细地址'),
  whenRequired('sceneCustomerId', form => !form.sceneCustomerName, '请选择关联场景客户', [fleet, person]),
  {
    field: 'customerProperty',
    page: 'add',
    categories: companies,
    fails: form => !form.customerProperty,
    text: '请选择客户属性',
  },
  {
    field: 'electricityStock',
    page: 'add',
    fails: form => form.electricityStock === '',
    text: '请输入新能源保有量',
  },
]

/** The codes that make each level, from the first down. */
const levels: Record<string, Partial<Record<keyof SalesForm, number[]>>> = {
  1: { orgNature: [11, 12, 13, 14], orgTrade: [1, 2], orgSale: [1], orgBuyNum: [1, 5] },
  2: { orgNature: [15, 16, 18], orgTrade: [3, 4], orgSale: [2], orgBuyNum: [2, 6] },
  3: { orgNature: [19, 20, 22], orgTrade: [5], orgSale: [3], orgBuyNum: [3, 7] },
  4: { orgNature: [23], orgTrade: [6], orgSale: [4], orgBuyNum: [4, 8] },
}

/** Explanations that the pickers add to some customer properties. */
const propertyNotes: Record<string, string> = {
  终端大客户: '（保有量或需求量≥10台）',
  散户: '（保有量或需求量0-9台+所有个人客户）',
  汽贸客户: '（汽贸、友商代理、贸易、国企物流集团、融资租赁公司）',
}

export const salesMarket: Market<SalesForm> = {
  root: '/marketing/crm',
  api: salesBook,
  photos: photoStores.sales,
  dictionarySource: salesDictionaries,
  categories: [
    { code: scene, name: '场景客户', isCompany: true, hasAddressTab: true },
    { code: fleet, name: '车队客户', isCompany: true, hasAddressTab: true },
    { code: person, name: '个人客户' },
    { code: dealer, name: '汽贸客户', isCompany: true, hasAddressTab: true, requiresLike: scene },
  ],
  ownFields: formFields.sales,
  formOnlyFields,
  blankCompanyFacts,
  dictionaries: [
    'companyNature',
    'orgTrade',
    'orgSale',
    'orgBuyNum',
    'level',
    'sceneType',
    'customerSource',
    'customerType',
    'classification',
    'customerProperty',
    'deepActivity',
    'visit_type',
  ],
  entryText({ dicType, dicValue, remark, extCode1 }) {
    const note = dicType === 'customerProperty' ? (propertyNotes[dicValue] ?? '') : ''
    const more = dicType === 'customerType' ? remark : dicType === 'customerProperty' ? extCode1 : ''
    return dicValue + note + (more ? `(${more})` : '')
  },
  requirable: {
    companyName: companies,
    name: [person],
    phone: [person],
    orgNature: companies,
    orgTrade: companies,
    orgSale: companies,
    orgBuyNum: companies,
    classification: [scene, dealer],
    source: all,
    type: all,
    region: all,
    address: all,
    sceneType: [scene, dealer],
    sceneCustomerId: [fleet, person],
  },
  checks,
  isLocked: (form, field) =>
    field === 'sceneType' ? !form.editSceneType && form.sceneTypeName : isFixedFor(companies, form, field),
  levelOf(form) {
    const best = Object.keys(levels).find(level =>
      Object.entries(levels[level]).some(([field, codes]) =>
        codes.map(String).includes(String(form[field as keyof SalesForm])),
      ),
    )
    return best && form.customerCate !== person ? best : ''
  },
  levelCriteria: [
    {
      title: '采购额',
      levels: [
        '累计采购车辆100台以上或者采购额5000万以上',
        '累计采购车辆50台以上或者采购额3000万≤5000万',
        '累计采购车辆20台以上或者采购额1000万≤3000万',
        '累计采购车辆20台以下或者采购额1000万以下',
      ],
    },
    {
      title: '行业地位',
      levels: ['全国前50或省级前10', '省级前50，市级前10', '市级前50', '其他客户'],
    },
    { title: '公司属性', levels: ['中央企业、上市公司', '地方国企', '', '民营企业'] },
    {
      title: '公司规模',
      levels: [
        '公司年营业额100亿以上',
        '公司年营业额50亿≤100亿',
        '公司年营业额30亿≤50亿',
        '公司年营业额30亿以下',
      ],
    },
  ],
  mergeable: [fleet],
  checksType: ({ params, customerCate }) =>
    (params.pageType === 'add' ? companies : [scene, fleet]).includes(customerCate),
  results: page => ({
    businessInformation(form, { companyName, companyAddress, creditNo }) {
      if (companyName) form.query.invoiceName = companyName
      if (page === 'add') Object.assign(form, blankCompanyFacts(), { creditNo: creditNo ?? '' })
      takeStreet(salesMarket, form, companyAddress)
    },
    exsitCompany(form, { companyName }) {
      if (page === 'edit') return void Object.assign(form.query, { invoiceName: '', eid: '' })
      Object.assign(form, blankCompanyFacts())
      if (companyName) form.query.invoiceName = companyName
    },
  }),
  request: ({ onlineMarket, clueNum }) => ({
    onlineMarket: onlineMarket === '' ? null : Number(onlineMarket),
    clueNum: clueNum || null,
    sourceType: clueNum ? 1 : null,
  }),
  tabs: {
    add: {
      list: [
        { navIndex: 1, name: '联系人', pane: 'tabContacts' },
        { navIndex: 2, name: '下属车队', pane: 'tabSubFleet', categories: [scene] },
        { navIndex: 3, name: '客户地址', pane: 'tabCustomerAddress', categories: companies },
        { navIndex: 4, name: '用户标签', pane: 'tabUserTag' },
        { navIndex: 5, name: '备注', pane: 'tabRemark' },
      ],
      checked: ['tabContacts', 'tabSubFleet'],
    },
    edit: {
      list: [
        { navIndex: 1, name: '联系人', pane: 'tabContacts' },
        { navIndex: 2, name: '下属车队', pane: 'tabSubFleet', categories: [scene] },
        { navIndex: 2, name: '已有车辆', pane: 'tabExistingVehicles', categories: [fleet, person, dealer] },
        { navIndex: 3, name: '客户地址', pane: 'tabCustomerAddress', categories: companies },
        { navIndex: 4, name: '用户需求', pane: 'tabCustomerRequirement' },
        { navIndex: 5, name: '痛点堵点', pane: 'tabPainPoint' },
        { navIndex: 6, name: '运力电站', pane: 'cardTransportCapacity' },
        { navIndex: 7, name: '用户标签', pane: 'tabUserTag' },
        { navIndex: 8, name: '拜访记录', pane: 'tabVisitRecord' },
        { navIndex: 9, name: '成单记录', pane: 'CompletionRecord' },
        { navIndex: 10, name: '备注', pane: 'tabRemark' },
      ],
      checked: [
        'tabExistingVehicles',
        'tabContacts',
        'tabCustomerRequirement',
        'tabSubFleet',
        'tabPainPoint',
        'cardTransportCapacity',
      ],
    },
  },
  list: {
    filters: [
      '客户类型',
      '客户分类',
      '客户分级',
      '场景类型',
      '客户标签',
      '客户属性',
      '客户性质',
      '客户等级',
      '企业性质',
      '是否上市',
      '创建时间',
      '最近拜访时间',
      '预计购车时间',
    ],
    lines: {
      own: one => [[region(one)], sourceAndOwner(one), sceneLine(one), assistants(one)],
      choice: one => [natureAndRegion(one), sourceAndOwner(one), sceneLine(one)],
      pool: poolLines,
    },
    withPhone: [person],
    counted: [
      [scene, '场景'],
      [fleet, '，车队'],
      [dealer, '，汽贸'],
      [person, '，个人'],
    ],
  },
  explainsInDialog: ({ message = '' }) => /拜访待办|此客户有未开始\/进行中的拜访/.test(message),
  contacts: {
    rows: mainlandRows(companies, [person]),
    checks: mainlandChecks,
    hasRelationship: true,
  },
}
