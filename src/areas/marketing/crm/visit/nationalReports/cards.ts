import type { CustomerCard } from '@/api/marketing/nationalReports'
import type { Tone } from '@/runtime/pages'
import type { CardContent } from './components/ContentCard.vue'

// The cards of the lists of customers.

const heading = (row: CustomerCard) => ({ title: row.customerName, tags: [row.customerCate, row.deptName] })
const contractLines = (row: CustomerCard) => [
  { 合同号: row.contractNumber },
  { 分公司: row.companyName, 负责人: row.accountName },
]
const demandLines = (row: CustomerCard, type = row.customerLevel) => [
  { 分类分级: type, 需求时间: row.buyMonth },
  { 负责人: row.accountName, 分公司: row.companyName },
]
const gradeLines = (row: CustomerCard) => [
  { 分类分级: row.customerLevel, 负责人: row.accountName },
  { 分公司: row.companyName },
]

export const customerCard = (row: CustomerCard): CardContent => ({
  title: row.customerName,
  tags: [row.customerCate, row.deptName, row.isBig === 1 ? '百大客户' : ''],
  lines: [...gradeLines(row), { 省市区: row.address }],
})

export const purchaseCard = (row: CustomerCard): CardContent => ({
  ...heading(row),
  lines: [{ 合同号: row.contractNumber }, ...gradeLines(row)],
  footer: { 发货台数: row.saleNum },
})

export const deliveryCard = (row: CustomerCard): CardContent => ({
  ...heading(row),
  lines: contractLines(row),
  footer: { 发货台数: row.saleNum },
})

export const signingCard = (row: CustomerCard): CardContent => ({
  ...heading(row),
  lines: [...contractLines(row), { 合同签订时间: row.signDate }],
  footer: { 合同签订台数: row.signNum },
})

const progressTones: Record<string, Tone> = { 无进展: 'red', 合同签订: 'blue', 形成销售: 'green' }

export const progressCard = (row: CustomerCard): CardContent => ({
  ...heading(row),
  corner: { text: row.targetType, tone: progressTones[row.targetType ?? ''] ?? 'grey' },
  lines: [...demandLines(row), { 本月累计拜访次数: row.visitNum }, { 需求车型: row.carNameList?.join('、') }],
  footer: { 计划销售台数: row.buyNum, 已完成: row.saleNum },
})

export const targetCard = (row: CustomerCard & { customerType: string }): CardContent => ({
  ...heading(row),
  lines: demandLines(row, row.customerType),
  footer: { 计划台数: row.buyNum, 本月累计拜访: row.visitNum },
})
