/*
 * Loads the figures under the map, one function for each tab. Each takes the same context, asks
 * for one summary and returns blocks, which hold cells, an entry or a sentence. A cell that can be
 * tapped opens one of the context's panels, whose list should have as many rows as the figure
 * says. The helpers regional and nearest return an empty array when their block doesn't apply, so
 * the results can be spread without a check.
 */
import {
  customerSummary,
  financeInsuranceSummary,
  partnerTypes,
  queryFleetSale,
  queryFranchiseeInfo,
  queryMaterialStorehouseInfo,
  salesSummary,
  type CustomerSearch,
  type MapQuery,
  type PartnerType,
} from '@/api/marketing/customerResourceMap'
import type { Point } from '@/device/location'
import { linesOf, phonePiece, type Entry } from './entries'
import type { Panels } from './panels'

/** A figure over its label. A `secret` figure shows after a tap. With a `link` text, it can be tapped even at 0. */
export interface Cell {
  label: string
  value: string | number
  tap?: () => unknown
  secret?: true
  link?: string
}
/**
 * The parts are optional and independent; the vehicle block, for one, has both cells and a
 * sentence.
 */
export interface Block {
  title?: string
  cells?: Cell[]
  entry?: Entry
  /**
   * Each piece is some words followed by the figure that belongs after them.
   */
  sentence?: { words: string; figure: string | number }[]
}

/**
 * The query and the panels must stand for the same region, or a figure and the list behind it
 * would differ.
 */
export interface TabContext {
  query: MapQuery
  regionName: string
  center: Point
  panels: Panels
}

/**
 * Adds the map's centre as the user's position. The tabs that call this are the ones in localTabs,
 * so a tab that begins to use it must be added there too.
 */
const near = ({ query, center }: TabContext) => ({
  userLatitude: center.latitude,
  userLongitude: center.longitude,
  ...query,
})
const cell = (label: string, value: Cell['value'], tap?: Cell['tap']): Cell => ({ label, value, tap })
const secrets = (figures: Record<string, Cell['value']>) =>
  Object.entries(figures).map(([label, value]): Cell => ({ label, value, secret: true }))

/**
 * Without a branch the query covers the whole country, and the regional block is left out; the
 * national one remains.
 */
const regional = ({ query, regionName }: TabContext, cells: Cell[]): Block[] =>
  query.companyId ? [{ title: regionName, cells }] : []

/**
 * Shows only once a province or a city is chosen. The four texts are matched by position: name,
 * phone, person in charge, address.
 */
const nearest = (
  { query }: TabContext,
  title: string,
  [name, phone, head, address]: (string | undefined)[],
): Block[] =>
  query.provinceCode || query.cityCode
    ? [
        {
          title,
          entry: {
            lines: linesOf({ 名称: name || '-', 电话: phonePiece(phone), 负责人: head, 地址: address }),
          },
        },
      ]
    : []

async function service(context: TabContext): Promise<Block[]> {
  const info = await queryFranchiseeInfo(near(context))
  // Only the regional figures take a tap. The national ones have no list, since the panels ask for
  // the chosen region.
  return [
    ...regional(context, [
      cell('直服站', info.regionFranchiseeCnt, context.panels.stations),
      cell('服务人员', info.regionEngineerCnt, context.panels.engineers),
    ]),
    {
      title: '全国',
      cells: [cell('直服站', info.nationalFranchiseeCnt), cell('服务人员', info.nationalEngineerCnt)],
    },
    ...nearest(context, '最近直服站', [
      info.nearestFranchiseeName,
      info.nearestFranchiseePhone,
      info.nearestFranchiseeResponsibleName,
      info.nearestFranchiseeAddress,
    ]),
  ]
}

async function marketing(context: TabContext): Promise<Block[]> {
  const info = await salesSummary(context.query)
  // Of the regional figures, the head count is open and leads to a list, while the market shares
  // stay hidden until they are tapped.
  return [
    ...regional(context, [
      cell('销售人员', info.salesmanCount, context.panels.salesmen),
      ...secrets({ 本年市占率: info.areaYearMarketRate, 本月市占率: info.areaMonthMarketRate }),
    ]),
    {
      title: '全国',
      cells: secrets({
        销售人员: info.totalSalesmanCount,
        本年市占率: info.yearMarketRate,
        本月市占率: info.monthMarketRate,
        '本年市占率\n第一省份数': info.yearMarketRateProvinceCount,
        '本月市占率\n第一省份数': info.monthMarketRateProvinceCount,
        '本年市占率\n第一市区数': info.yearMarketRateCityCount,
        '本月市占率\n第一市区数': info.monthMarketRateCityCount,
      }),
    },
  ]
}

async function customers({ query, regionName, panels }: TabContext): Promise<Block[]> {
  const info = await customerSummary(query)
  // The tap is wrapped so that an argument from the caller, such as a click event, can't be taken
  // for the search.
  const count = (label: string, value: number, only?: CustomerSearch) =>
    cell(label, value, () => panels.customers(only))
  // This block shows even without a branch, unlike the regional ones. The flag of each figure has
  // to select the same customers that the summary counted.
  return [
    {
      title: regionName,
      cells: [
        count('客户总数', info.totalCustomerCount),
        count('目标客户', info.targetCustomerCount, { customerTargetFlag: 1 }),
        count('成交客户', info.deliverCustomerCount, { customerDealFlag: 1 }),
        count('标杆客户', info.benchmarkCustomerCount, { benchmarkFlag: 1 }),
        count('复购客户', info.repeatCustomerCount, { customerRepeatBuyFlag: 1 }),
      ],
    },
  ]
}

async function parts(context: TabContext): Promise<Block[]> {
  const info = await queryMaterialStorehouseInfo(near(context))
  // Scope is the first part of the field names, so "region" reads regionMaterialStorehouseCnt.
  // Only the regional call passes a tap.
  const cells = (scope: 'region' | 'national', tap?: Cell['tap']) => [
    cell('配件仓库', info[`${scope}MaterialStorehouseCnt`], tap),
    cell('配件种类', info[`${scope}MaterialTypeCnt`]),
    cell('价值总额(万元)', info[`${scope}MaterialValue`]),
  ]
  return [
    ...regional(context, cells('region', context.panels.warehouses)),
    { title: '全国', cells: cells('national') },
    ...nearest(context, '最近配件仓库', [
      info.nearestMaterialStorehouseName,
      info.nearestMaterialStorehousePhone,
      info.nearestMaterialStorehouseResponsibleName,
      info.nearestMaterialStorehouseAddress,
    ]),
  ]
}

async function finance({ query, panels }: TabContext): Promise<Block[]> {
  const info = await financeInsuranceSummary(query)
  // Cells with a link text, which can be tapped even at 0, unlike those made by the shared cell
  // function.
  const count = (label: string, value: number, type: PartnerType) => ({
    label,
    value,
    link: '查看详情',
    tap: () => panels.partners(type),
  })
  return [
    {
      cells: [
        count('合作外部金融机构数', info.financeCount, partnerTypes.finance),
        count('合作保险机构数', info.insuranceCount, partnerTypes.insurance),
        count('挂车厂数', info.trailerFactoryCount, partnerTypes.trailers),
      ],
    },
  ]
}

async function fleets({ query }: TabContext): Promise<Block[]> {
  // The record of the longest mileage can be missing, hence the optional reads below.
  const { vehicleCount, dayMileage, fleetCount, maxMileageDto: truck } = await queryFleetSale(query)
  // The keys are the words and the values the figures, read in the order written. A missing figure
  // or a 0 becomes "-", so the sentence stays whole.
  return [
    {
      cells: [cell('车辆数', vehicleCount), cell('单车日里程(公里)', dayMileage), cell('车队数', fleetCount)],
      sentence: Object.entries({
        '历史里程最长的车为:': truck?.type,
        ', 总里程': truck?.maxMileage,
        '万公里,': truck?.operatingYear,
        '年, 所属客户：': truck?.customer,
      }).map(([words, figure]) => ({ words, figure: figure || '-' })),
    },
  ]
}

/** The tabs that depend on the map's centre, and not only on the region. */
export const localTabs = new Set<unknown>([service, parts])

/** `count` is the field of the number on the tab. "案例" opens a panel in place of figures. */
export const mapTabs = [
  { name: '服务', count: 'serviceStationCount', load: service },
  { name: '营销', count: 'salesmanCount', load: marketing },
  { name: '客户', count: 'customerCount', load: customers },
  { name: '配件', count: 'accessoriesStorageCount', load: parts },
  { name: '金融', count: 'financeAndInsuranceCount', load: finance },
  { name: '车队', count: 'fleetCount', load: fleets },
  { name: '案例', count: 'materialCount', load: undefined },
] as const
