/*
 * Builds the stations, engineers, warehouses, salesmen, customers, partners and charging sites in
 * the shape the map needs. Each carries a position or a city code, by which the region tests
 * select it. Engineers and warehouses take their place from a station or central site, while
 * salesmen and customers get an invented one that depends on their id and city. Partners and
 * charging sites are collections of their own, and a charging site is tied to a fleet by fleetId.
 */
import { areaList } from '@vant/area-data'
import { round, sumBy, uniq } from 'es-toolkit'
import {
  chargingTypes,
  partnerTypes,
  salesLevels,
  type ChargingSite,
  type MapPartner,
} from '@/api/marketing/customerResourceMap'
import { bMapTransQQMap } from '@/utils/coordinates'
import { orgs } from '@server/core/cast'
import { collection, type Stored } from '@server/core/database'
import { pdf } from '@server/core/documents'
import { demoFile } from '@server/core/files'
import { isWorking, members, nameOf, users, type Member } from '@server/core/people'
import { ownerIdOf } from '@server/marketing/customerBook/customers'
import type { Customer } from '@server/marketing/customerBook/market'
import { textOf } from '@server/marketing/dictionaries'
import { fleets } from '@server/marketing/fleets/fleets'
import { regionNameOf } from '@server/marketing/leads/leads'
import { salesMarket } from '@server/marketing/salesCustomers'
import {
  citiesOf,
  placeInCompany,
  provincesIn,
  salesPeople,
  unitOf,
} from '@server/marketing/salesOrganisation'
import { stock, storehouses } from '@server/serviceStation/stock'
import { engineersOf, stations } from '@server/stations/stations'
import { scattered, somewhereIn } from './geography'

// The resources on the map. Counts, lists and markers all use these.

const phoneOf = ({ userId }: Member) => users.get(userId)!.phone

export const mapStations = () =>
  stations
    .all(one => one.type === 'FRANCHISEE')
    .map(station => {
      // Stations store BD-09 coordinates, which must be converted before they share a map with the
      // GCJ-02 centres.
      const { lng: longitude, lat: latitude } = bMapTransQQMap(station.bd09.longitude, station.bd09.latitude)
      // The converted coordinates are added beside the station's own fields. Besides naming the
      // station, storeName tells mapWarehouses that a site is a station, so removing it would
      // change the storehouse type.
      return {
        ...station,
        longitude,
        latitude,
        storeName: station.name,
        phone: station.hotline1,
        staffCount: members.where('orgId', station.id).filter(one => isWorking(one)).length,
      }
    })

/**
 * Engineers have no position of their own. Each is scattered up to 0.05 degrees around the station
 * by userId, so colleagues don't cover one another, and takes its city code for the region tests.
 */
export const mapEngineers = () =>
  mapStations().flatMap(station =>
    engineersOf(station.id).map(one => ({
      ...scattered(station, one.userId, 0.05),
      id: one.userId,
      name: one.name,
      phone: phoneOf(one),
      positionDesc: one.position,
      companyName: station.name,
      cityCode: station.cityCode,
      cityName: station.cityName,
      provinceName: station.provinceName,
    })),
  )

/**
 * The ids are those of organisations, because storehouses are matched to sites by orgId. These
 * sites must not get a storeName, or they would pass for stations.
 */
const centralSites = [
  { id: orgs.warehouse.id, cityCode: '3305', address: '浙江省湖州市北岭物流园1号' },
  { id: orgs.factory.id, cityCode: '3201', address: '江苏省南京市产业大道8号' },
].map(site => ({
  ...site,
  ...somewhereIn(site.cityCode, site.id),
  phone: '400-800-1234',
  responsibleName: '韩志远',
}))

/** The kinds of parts in these stores, and their value in units of 10,000 yuan. */
export function stockIn(stores: { id: number }[]) {
  const storeIds = stores.map(one => one.id)
  // Rows with nothing left in stock count neither as a kind of part nor towards the value.
  const rows = stock.all(one => storeIds.includes(one.storeId) && one.quantity > 0)
  // A million cents are 10,000 yuan: 50 pieces at 120,000 cents make 6,000,000, shown as 6. A
  // material found in several stores is one kind.
  return {
    materialTypeNum: uniq(rows.map(one => one.materialId)).length,
    materialValue: round(sumBy(rows, one => one.quantity * one.cents) / 1_000_000, 2),
  }
}

export function mapWarehouses() {
  const sites = [...centralSites, ...mapStations()]
  return storehouses.all().flatMap(({ id, orgId, name }) => {
    const site = sites.find(one => one.id === orgId)
    // A storehouse whose organisation has no site can't be placed and is left out; flatMap drops
    // the empty list.
    if (!site) return []
    const { cityCode, longitude, latitude, address, phone, responsibleName } = site
    return {
      id,
      name,
      cityCode,
      longitude,
      latitude,
      address,
      phone,
      responsibleName,
      storehouseName: name,
      storehouseType: 'storeName' in site ? '服务站库' : '中心库',
    }
  })
}

/** The salesmen on the map, each in the first of his cities for which `isShown` is true. Those without one are left out. */
export const mapSalesmen = (isShown: (cityCode: string, unitId: number) => boolean = () => true) =>
  salesPeople().flatMap(member => {
    const { id, name } = member
    const unit = unitOf(id)!
    // Someone without cities of his own is placed by the provinces of his unit, so 33 becomes
    // 3301.
    const capitals = provincesIn(unit).map(province => `${province}01`)
    // Takes the first list that isn't empty. The last one has an entry, so find succeeds and the
    // assertion holds.
    const cities = [citiesOf(id), capitals, ['']].find(some => some.length)!
    // For the cities 3301 and 3302 and a test that accepts only 3302, he appears in 3302. He is
    // listed once, however many of his cities pass.
    const cityCode = cities.find(one => isShown(one, unit.id))
    if (cityCode === undefined) return []
    const { subCompanyName: companyName, provinceAreaName: deptName } = placeInCompany(unit.id)
    // The title depends on the unit: whoever manages one without a parent is a branch head, and
    // below that a region head. It is used only if the unit names him as a manager.
    const headOf = unit.parentId ? salesLevels.regionHead : salesLevels.branchHead
    const level = unit.managerIds.includes(id) ? headOf : salesLevels.salesman
    return {
      ...somewhereIn(cityCode, id),
      id,
      accountId: id,
      name,
      cityCode,
      companyName,
      deptName,
      phone: phoneOf(member),
      level,
    }
  })

/** The fields by which the map tells customers apart. */
export function traitsOf({ id, level, intentions }: Stored<Customer>) {
  // A customer without recorded deals counts as having 0, which the flags below rely on.
  const deals = salesMarket.deals.of(id).customerResps?.length ?? 0
  // The benchmark flag needs level 1 and at least one deal, so a level 1 customer without deals
  // gets 0. The new-deal flag is set for exactly one deal and falls back to 0 with the second.
  // Without intentions, isTarget is false.
  return {
    deals,
    isTarget: intentions.some(one => one.demandFlag),
    benchmarkFlag: deals && Number(level) === 1 ? 1 : 0,
    newDealFlag: deals === 1 ? 1 : 0,
  }
}

/**
 * Region tests compare codes as text, so a city stored as a number is converted, and a missing one
 * still gives a string.
 */
export const cityCodeOf = ({ city }: Customer) => String(city ?? '')

export function mapCustomer(customer: Stored<Customer>) {
  const { id, name, level, type, sceneType, fullAddress = '' } = customer
  const cityCode = cityCodeOf(customer)
  // The id fixes the position within the city, so a customer keeps its marker across requests.
  // Codes that the dictionaries don't know get an empty name instead of undefined.
  return {
    ...somewhereIn(cityCode, id),
    ...traitsOf(customer),
    id,
    name,
    cityCode,
    level,
    type,
    sceneType,
    address: fullAddress,
    levelName: textOf('level', level) ?? '',
    typeName: textOf('customerType', type) ?? '',
    sceneTypeName: textOf('sceneType', sceneType) ?? '',
    bigCustomerManagerName: nameOf(ownerIdOf(customer)),
  }
}

const brochure = demoFile('合作方案.pdf', () => pdf('合作方案', ['首付一成起，最长 48 期。']))

/**
 * Three partners, one of each type, for each of seven cities. The index varies the figures: the
 * seventh city has a ratio of 5.1 and an insurance price of 31,000.
 */
export const partners = collection<MapPartner & { cityCode: string }>('mapPartners', () =>
  ['3301', '3302', '3303', '3201', '3205', '1301', '4401'].flatMap((cityCode, index) => {
    // The area list uses six digits, so 3301 is looked up as 330100.
    const city = areaList.city_list[`${cityCode}00`]
    const specialist = `方经理（1350025${index}001）、陆经理1350025${index}002`
    const file = { stuffFileName: '合作方案.pdf', stuffFileUrl: brochure }
    return [
      {
        type: partnerTypes.finance,
        name: `${city}汇通融资租赁`,
        customerType: '企业、个人',
        product: '电动重卡',
        ratio: 4.5 + index / 10,
        downPayment: '10%起',
        financingTerm: '12-48',
        creditReviewCycle: '3个工作日',
        ...file,
      },
      {
        type: partnerTypes.insurance,
        name: `${city}安泰财产保险`,
        insuredArea: city,
        insurancePrice: `${28_000 + index * 500}元/年`,
      },
      {
        type: partnerTypes.trailers,
        name: `${city}通达挂车厂`,
        address: `${city}工业园区${index + 6}号`,
        ...file,
      },
    ].map(partner => ({ ...partner, cityCode, specialist }))
  }),
)

/**
 * One site for each fleet. Every third, starting with the first, is for swapping and the others
 * are for charging. Index 5 gives a charging site with 4 + 5 = 9 piles that is open to the public,
 * index 6 a swapping site with 4. Handlers find a site's customer through fleetId, so it must stay
 * the id of a fleet.
 */
export const chargingSites = collection<ChargingSite & { fleetId: number }>('chargingSites', () =>
  fleets.all().map(({ id, name, cityCode }, index) => ({
    fleetId: id,
    chargePileCount: 4 + (index % 6),
    phone: String(13_500_260_000 + index),
    address: `${regionNameOf(cityCode)} 物流园${index + 1}号`,
    ...(index % 3
      ? {
          type: chargingTypes.charging,
          name: `${name}充电站`,
          chargePilePower: 360,
          toPublic: index % 2,
          supportHeavyTruck: 1,
          supportLightTruck: 0,
        }
      : {
          type: chargingTypes.swapping,
          name: `${name}换电站`,
          productModel: 'KS-8',
          dedicatedCustomer: name,
        }),
  })),
)
