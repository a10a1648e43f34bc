/*
 * Builds the panels that open over the map: cards for one record and paged lists of many. A panel
 * holds only a title and a load function, so nothing is requested until it is loaded. The
 * functions at the top turn a record into an entry and are shared by cards and lists, while
 * panelsOf ties them to the current query and to `show`. Entries can carry taps that call `show`
 * again, which leads from a list to a customer, and from there to the vehicles or a charging site.
 */
import { omit, pick } from 'es-toolkit'
import {
  chargeStationDetail,
  chargingTypes,
  customerPage,
  financeInsuranceList,
  getSalesmanList,
  mapCustomerDetail,
  partnerTypes,
  queryFleetCarList,
  queryFranchiseeDetail,
  queryFranchiseeDetailList,
  queryMaterialStorehouseDetail,
  queryMaterialStorehouseDetailList,
  salesLevels,
  salesmanDetail,
  serverPerson,
  type CustomerSearch,
  type MapCustomer,
  type MapPartner,
  type MapQuery,
  type MapSalesman,
  type MapStation,
  type MapWarehouse,
  type PartnerType,
} from '@/api/marketing/customerResourceMap'
import { queryEngineerList } from '@/api/marketing/salesOrganisation'
import type { Page, Paging } from '@/api/operation'
import { previewImages } from '@/runtime/feedback'
import { openDocument } from '@/services/preview'
import { codes } from '@/utils/codes'
import { handleSpecialist, linesOf, phonePiece, type Entry, type Panel } from './entries'
import type { Marker, MarkerKind } from './markers'

/**
 * Makes a panel of many rows. The title can be a function of the total, as for the customers,
 * whose number is known only after loading.
 */
const list = <Row>(
  title: Panel['title'],
  ask: (page: Paging) => Promise<Page<Row>>,
  entryOf: (row: Row) => Entry,
): Panel => ({
  title,
  isList: true,
  async load(page) {
    const { list, total } = await ask(page)
    // map also passes the index as a second argument. An entryOf with an optional second
    // parameter, such as customer or salesman, must therefore be wrapped in a function of one
    // argument, or the index would land in `tap` or `units`.
    return { list: list.map(entryOf), total }
  },
})
/**
 * A card is a list of one entry, so both sorts of panel load in the same way.
 */
const card = (title: string, ask: () => Promise<Entry>): Panel => ({
  title,
  load: async () => ({ list: [await ask()], total: 1 }),
})

/**
 * Only 1 means yes; a missing flag reads as no.
 */
const yesNo = (flag?: number) => (flag === 1 ? '是' : '否')
const levels = codes([
  [salesLevels.companyHead, '营销公司总经理'],
  [salesLevels.branchHead, '分总'],
  [salesLevels.regionHead, '省总'],
  [salesLevels.salesman, '大客户经理'],
])

const station = (one: MapStation): Entry => ({
  title: { text: one.storeName },
  lines: linesOf({ 电话: phonePiece(one.phone), 员工数量: one.staffCount, 详细地址: one.address || '-' }),
})

const warehouse = (one: MapWarehouse): Entry => ({
  title: { text: one.storehouseName },
  lines: linesOf({
    电话: phonePiece(one.phone),
    仓库类型: one.storehouseType || '-',
    配件种类: one.materialTypeNum,
    '价值总额(万元)': one.materialValue,
    详细地址: one.address || '-',
  }),
})

/** A marker's card names the phone and the address last. */
function contactLast({ lines = {}, ...entry }: Entry): Entry {
  const contact = ['电话', '详细地址']
  // Keys keep the order in which they are added, so taking the two out and spreading them last
  // moves them to the end.
  return { ...entry, lines: { ...omit(lines, contact), ...pick(lines, contact) } }
}

/**
 * Empty units are dropped before joining, so a missing middle unit leaves no double hyphen: A,
 * nothing and B give "A-B".
 */
const person = (name: string, units: string[], phone: string, position: string): Entry => ({
  title: { text: name || '-' },
  badge: position,
  plain: [[{ text: units.filter(Boolean).join('-') }], phonePiece(phone)],
})
/**
 * The default units serve the marker's card; the list passes its own.
 */
const salesman = (one: MapSalesman, units = [one.companyName, one.deptName]) =>
  person(one.name, units, one.phone, levels.text(one.level))

/**
 * `tap` is given only in the list, where the name opens the card. On the card itself the name is
 * plain text.
 */
const customer = (one: MapCustomer, tap?: () => unknown): Entry => ({
  title: { text: one.name || '-', tap },
  badge: one.benchmarkFlag === 1 ? '标杆客户' : '',
  lines: linesOf({
    级类: `${one.levelName ? `${one.levelName} -` : ''}${one.typeName ?? ''}`,
    场景: one.sceneTypeName,
    负责人: one.bigCustomerManagerName,
    是否新客: yesNo(one.newDealFlag),
    客户地址: one.address,
  }),
})

/**
 * The ending must stand at the end or before "?" or "#", in any case of letters: "a.PDF?x=1" opens
 * as a document, while "a.pdf.png" is previewed as a picture.
 */
const showFile = (address: string, name?: string) =>
  /\.(docx?|xlsx?|pptx?|pdf)($|[?#])/i.test(address.trim())
    ? openDocument(address.trim(), name)
    : previewImages([address])

const partnerTitles = codes([
  [partnerTypes.finance, '外部金融机构'],
  [partnerTypes.insurance, '保险机构'],
  [partnerTypes.trailers, '挂车厂'],
])
/**
 * One kind of record covers lenders, insurers and trailer makers, and its type picks the lines. A
 * type without an entry in byType gives a title with no lines.
 */
function partner(one: MapPartner): Entry {
  const contacts = handleSpecialist(one.specialist)
  // The file's name takes a tap even without an address, but the tap then does nothing.
  const file = [
    { text: one.stuffFileName, tap: () => one.stuffFileUrl && showFile(one.stuffFileUrl, one.stuffFileName) },
  ]
  const byType: Record<number, Parameters<typeof linesOf>[0]> = {
    [partnerTypes.finance]: {
      可做客户类型: one.customerType,
      可做产品: one.product,
      利率: `${one.ratio ?? ''}%`,
      首付: one.downPayment,
      '融资期限(月)': one.financingTerm,
      信审周期: one.creditReviewCycle,
      对接专员联系方式: contacts,
      相关材料: file,
    },
    [partnerTypes.insurance]: {
      承保区域: one.insuredArea,
      '价格（全险）': one.insurancePrice,
      对接专员联系方式: contacts,
    },
    [partnerTypes.trailers]: { 地址: one.address, 联系方式: contacts, 相关材料: file },
  }
  return { title: { text: one.name }, lines: linesOf(byType[one.type] ?? {}) }
}

const chargingSite = (id: number) =>
  card('充换电站', async () => {
    const site = await chargeStationDetail({ id })
    const charges = site.type === chargingTypes.charging
    // The rows that differ between a charging site and a battery swap station. They are spread
    // between the number of chargers and the phone, so the shared rows keep their places.
    const own: Record<string, string> = charges
      ? {
          充电功率: `${site.chargePilePower ?? ''}KW`,
          是否对外开放: yesNo(site.toPublic),
          是否支持重卡: yesNo(site.supportHeavyTruck),
          是否支持轻卡: yesNo(site.supportLightTruck),
        }
      : { 产品型号: site.productModel || '-', 专属客户: site.dedicatedCustomer || '-' }
    return {
      title: { text: site.name || '-' },
      lines: linesOf({
        类型: charges ? '充电桩' : '换电站',
        充电桩数: site.chargePileCount || '-',
        ...own,
        联系电话: phonePiece(site.phone),
        位置: site.address || '-',
      }),
    }
  })

/**
 * The request takes no paging: the answer holds all vehicles at once, and its length is the total.
 */
const vehicles = (companyName: string, truckVinList: string[]) =>
  list(
    `${companyName}-车辆运营周数据`,
    () => queryFleetCarList({ truckVinList }).then(all => ({ list: all, total: all.length })),
    one => ({
      lines: linesOf({
        车架号: one.vin,
        出勤天数: one.attendanceNum,
        '总出勤时长(h)': one.totalRunTime,
        总出勤里程: one.totalMileage,
        '平均出勤时长(h)': one.avgRunTime,
        平均出勤里程: one.avgMileage,
        '平均能耗(kwh/km)': one.avgFuel,
      }),
    }),
  )

export type Panels = ReturnType<typeof panelsOf>

/** The panels that can open over the map. `show` opens one above the others. */
export function panelsOf(query: () => MapQuery, show: (panel: Panel) => void) {
  // Serves both customer markers and rows of the customer list. It reads the full record by id,
  // because the vehicles and the charging sites come from the detail.
  const company = (id: number) =>
    card('客户信息', async () => {
      const one = await mapCustomerDetail({ id })
      // Without vehicles the row is left out, so that no empty list can be opened.
      const trucks = one.vins.length
        ? [
            [
              {
                text: `车辆运营周数据（${one.vins.length}台）`,
                tap: () => show(vehicles(one.name, one.vins)),
              },
            ],
          ]
        : []
      return {
        ...customer(one),
        plain: [
          ...trucks,
          ...one.chargingSites.map(site => [{ text: site.name, tap: () => show(chargingSite(site.id)) }]),
        ],
      }
    })

  // Typed by MarkerKind, so a new kind of marker doesn't compile until it has a card here.
  const byMarkerKind: Record<MarkerKind, (id: number) => Panel> = {
    partsCentre: id =>
      card('配件中心库', () => queryMaterialStorehouseDetail({ id }).then(warehouse).then(contactLast)),
    station: id => card('直服站', () => queryFranchiseeDetail({ id }).then(station).then(contactLast)),
    engineer: id =>
      card('服务人员', () =>
        serverPerson({ id }).then(one =>
          person(one.name, [one.companyName, one.cityName, one.provinceName], one.phone, one.positionDesc),
        ),
      ),
    customer: company,
    benchmark: company,
    // `then` passes a single argument, so salesman uses its default units.
    salesman: id => card('销售人员', () => salesmanDetail({ id }).then(salesman)),
  }
  // The query is read at each request and not when the panel opens, so a later page uses the
  // region of that moment. The paging is spread last and wins over fields of the same name.
  const paged = (page: Paging) => ({ ...query(), ...page })

  return {
    marker: ({ kind, recordId }: Marker) => show(byMarkerKind[kind](recordId)),
    stations: () => show(list('直服站', page => queryFranchiseeDetailList(paged(page)), station)),
    warehouses: () =>
      show(list('配件仓库', page => queryMaterialStorehouseDetailList(paged(page)), warehouse)),
    engineers: () =>
      show(
        list(
          '服务人员',
          page => queryEngineerList(paged(page)),
          one =>
            person(
              one.userName,
              [one.companyName, one.provinceName, one.cityName],
              one.phone,
              one.positionDesc,
            ),
        ),
      ),
    // Company and department are joined beforehand into one unit, so the hyphen stays even without
    // a department; the marker's card drops it.
    salesmen: () =>
      show(
        list(
          '销售人员',
          page => getSalesmanList(paged(page)),
          one => salesman(one, [`${one.companyName}-${one.deptName ?? ''}`]),
        ),
      ),
    // `only` narrows the region's customers to one figure of the tab, such as { benchmarkFlag: 1
    // }. Without it the list holds all of them.
    customers: (only?: CustomerSearch) =>
      show(
        list(
          total => `客户数：${total}`,
          page => customerPage({ ...paged(page), ...only }),
          one => customer(one, () => show(company(one.id))),
        ),
      ),
    partners: (reqType: PartnerType) =>
      show(
        list(partnerTitles.text(reqType), page => financeInsuranceList({ ...paged(page), reqType }), partner),
      ),
  }
}
