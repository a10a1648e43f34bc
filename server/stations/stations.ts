import { areaList } from '@vant/area-data'
import { engineers, type Audience } from '@/api/audience'
import type { OrgType } from '@/api/login'
import type { ServiceEngineer } from '@/api/marketing/salesOrganisation'
import { crews } from '@/api/serviceStation/serviceOrder'
import { toGcj02, TxTransBMapMap } from '@/utils/coordinates'
import { cast, orgs, type Actor, type DemoOrganisation } from '@server/core/cast'
import { collection } from '@server/core/database'
import { finds } from '@server/core/lists'
import { members, users } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { worksAs } from '@server/core/standing'
import { stationOrgs, stationStaff } from './cast'

/** A service station at home. Its id is also its organisation's, and its `subFranchiseeId`. */
export interface Station {
  name: string
  /** `FRANCHISEE`: the maker serves it directly. */
  type: OrgType
  /** The codes have 2, 4 and 6 digits, as in `utils/regions`. */
  provinceCode: string
  cityCode: string
  districtCode: string
  provinceName: string
  cityName: string
  districtName: string
  address: string
  bd09: { longitude: number; latitude: number }
  hotline1: string
  responsibleName: string
  /** The assemblies that it can repair and its special equipment, as sums of the dictionaries' bit values. */
  assemblyCode: number
  specialEquipmentCode: number
}

/** The point is in GCJ-02, as a map shows it. */
type Site = [districtCode: string, street: string, longitude: number, latitude: number]

const sites: Record<keyof typeof stationOrgs, Site> = {
  nanjing: ['320115', '将军大道128号', 118.8, 31.92],
  shijiazhuang: ['130123', '车站北街56号', 114.56, 38.16],
  guangzhou: ['440112', '开发大道310号', 113.51, 23.1],
  wenzhou: ['330304', '瓯海大道902号', 120.62, 27.97],
  xiaoshan: ['330109', '通惠北路77号', 120.28, 30.2],
  jiaxing: ['330402', '广益路1260号', 120.8, 30.74],
  jinhua: ['330702', '宾虹西路455号', 119.6, 29.08],
  suzhou: ['320505', '长江路618号', 120.55, 31.32],
  shanghai: ['310113', '宝杨路2020号', 121.45, 31.39],
  beijing: ['110115', '京开路39号', 116.34, 39.74],
  tangshan: ['130209', '通岛路12号', 118.46, 39.27],
}

function demoStation(
  { id, name, type }: DemoOrganisation,
  head: Actor,
  [districtCode, street, ...point]: Site,
) {
  const provinceCode = districtCode.slice(0, 2)
  const cityCode = districtCode.slice(0, 4)
  const provinceName = areaList.province_list[`${provinceCode}0000`]
  const cityName = areaList.city_list[`${cityCode}00`]
  const districtName = areaList.county_list[districtCode]
  const { lng: longitude, lat: latitude } = TxTransBMapMap(...point)
  return {
    id,
    name,
    type,
    provinceCode,
    cityCode,
    districtCode,
    provinceName,
    cityName,
    districtName,
    address: [...new Set([provinceName, cityName, districtName, street])].join(''),
    bd09: { longitude, latitude },
    hotline1: head.phone,
    responsibleName: head.name,
    assemblyCode: type === 'FRANCHISEE' ? 15 : 1 + (id % 14),
    specialEquipmentCode: type === 'FRANCHISEE' ? 7 : 1 + (id % 6),
  }
}

export const stations = collection<Station>('stations', () => [
  demoStation(orgs.dealer, cast.stationManager, ['330106', '西园路18号', 120.08, 30.32]),
  demoStation(orgs.socialStation, cast.stationManager, ['330206', '港城大道66号', 121.84, 29.9]),
  ...(Object.keys(sites) as (keyof typeof sites)[]).map(key =>
    demoStation(stationOrgs[key], stationStaff[key].head, sites[key]),
  ),
])

/** The station that a request names. */
export function chosenStation(id: number) {
  const station = stations.get(id)
  refuseUnless(station, '请选择服务站')
  return station
}

/** The regions by the first digit of their provinces' codes. */
export const serviceRegions = { 1: '华北大区', 3: '华东大区', 4: '华南大区' }
export const isInRegion = (place: Pick<Station, 'provinceCode'> | undefined, regionId: number | string) =>
  place?.provinceCode[0] === String(regionId)

const staffOf = (audience: Audience) => (stationId: number) =>
  members.where('orgId', stationId).filter(one => worksAs(audience, one))
/** The engineers who work at a station now. */
export const engineersOf = staffOf(engineers)
/** The people of a station who can take charge of a truck. */
export const crewOf = staffOf(crews)

/** The place of a station on a map. */
export const siteOf = ({ bd09, address }: Station) => ({ ...toGcj02({ ...bd09, datum: 'BD-09' }), address })

export const directStations = () => stations.all(({ type }) => type === 'FRANCHISEE')

/** The engineers of these stations, by name or phone number, for the lists to choose one from. */
export const findEngineers = (sought?: string, among = directStations()): ServiceEngineer[] =>
  among
    .flatMap(({ id: stationId, name: companyName, provinceName, cityName }) =>
      engineersOf(stationId).map(({ id, userId, name, workNo, position }) => ({
        id,
        userId,
        userName: name,
        phone: users.get(userId)!.phone,
        workNo,
        companyName,
        provinceName,
        cityName,
        positionDesc: position,
      })),
    )
    .filter(one => finds(sought, one.userName, one.phone))
