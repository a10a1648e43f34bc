import { planLabels, type CostCalcRecord, type PlanInput } from '@/api/marketing/capacityCalculation'

export type Field = keyof CostCalcRecord
export interface Row {
  code: Field
  name: string
  unit: string
}
export interface Section {
  name: string
  /** The unit of all rows. */
  unit?: string
  rows: Row[]
}

const row = (code: Field, name: string, unit = ''): Row => ({ code, name, unit })
const input = (code: PlanInput, unit: string) => row(code, planLabels[code], unit)
const loan = (vehicle: 'truck' | 'trailer') => [
  row(`${vehicle}Down`, '单车首付', '万元'),
  row(`${vehicle}Loan`, '单车贷款', '万元'),
  row(`${vehicle}MonthSupply`, '单车月供', '万元'),
  row(`${vehicle}LoanInterest`, '贷款利息', '万元'),
]

export const inputSections: Section[] = [
  {
    name: '车辆信息',
    rows: [
      input('truckQuantity', '台'),
      row('truckModel', '意向车型'),
      input('truckUnitPrice', '万元'),
      input('downRatio', '%'),
      input('annualRate', '%'),
      input('payCycle', '期'),
      ...loan('truck'),
    ],
  },
  {
    name: '挂车信息',
    rows: [
      input('trailerUnitPrice', '万元'),
      input('trailerDownRatio', '%'),
      input('trailerAnnualRate', '%'),
      input('trailerPayCycle', '期'),
      ...loan('trailer'),
    ],
  },
  {
    name: '充电站',
    rows: [
      input('stationNum', '个'),
      input('electricUnitPrice', '元/度'),
      input('serviceUnitPrice', '元/度'),
    ],
  },
  {
    name: '运输线路',
    rows: [
      input('oneWay', 'km'),
      input('runDayOfMonth', '天'),
      input('timesOfDay', '趟'),
      input('tonEveryTime', '吨'),
      input('tonFee', '元'),
      input('electricPerKm', '度'),
    ],
  },
  {
    name: '运营成本',
    rows: [
      input('salaryEveryTime', '元/趟'),
      input('insurance', '元/车/年'),
      input('managerNum', '人'),
      input('managerSalary', '元/月'),
      input('maintenanceCost', '元/车/月'),
      input('tireReplacementCost', '元/车/月'),
      input('riskPreparation', '元/车/月'),
      input('otherCost', '元/车/月'),
    ],
  },
]

export const resultSections: Section[] = [
  {
    name: '项目投资',
    unit: '万元',
    rows: [
      row('truckTotalCost', '1.车辆总投资'),
      row('trailerTotalCost', '2.挂车总投资'),
      row('trailerTotalTax', '3.挂车购置税'),
      row('stationTotalCost', '4.充电站投资'),
      row('projectCost', '项目总投资', '不含税'),
    ],
  },
  { name: '月收入', unit: '万元', rows: [row('monthIncome', '月运营收入', '不含税')] },
  {
    name: '月运营成本',
    unit: '万元',
    rows: [
      row('salaryMonthCost', '1.司机工资'),
      row('electricTotalCost', '2.运营电费'),
      row('insuranceTotalCost', '3.车辆保险'),
      row('managerTotalCost', '4.管理人员薪酬'),
      row('mortgage', '5.按揭'),
      row('mortgagePrincipal', '5.1按揭-本金'),
      row('truckInterest', '5.2车头按揭-利息'),
      row('trailerInterest', '5.3挂车按揭-利息'),
      row('maintenanceTotalCost', '6.车辆维修保养'),
      row('tireTotalCost', '7.轮胎更换'),
      row('riskPreparationTotal', '8.风险拨备'),
      row('otherTotalCost', '9.其他费用'),
      row('totalTax', '10.综合税费'),
      row('totalCost', '成本合计', '不含税'),
    ],
  },
  {
    name: '经营分析',
    rows: [
      row('monthGrossProfit', '月经营现金流', '万元'),
      row('investPaybackPeriod', '投资回收期', '年'),
      row('returnOfInvestment', '投资回报率', '%'),
    ],
  },
]

export const wholePlan = { 项目信息: inputSections, 投资回收期测算结果: resultSections }

/** The sections with only the rows in which the plans differ. */
export const differing = (sections: Section[], plans: Partial<CostCalcRecord>[]) =>
  sections
    .map(section => ({
      ...section,
      rows: section.rows.filter(({ code }) => plans.some(plan => plan[code] !== plans[0][code])),
    }))
    .filter(({ rows }) => rows.length)
