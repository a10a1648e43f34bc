/*
 * Defines the delivery centres with their cities and people, and answers which store serves a
 * city, which one a person belongs to and who sells or manages there. Other modules call these
 * lookups directly, and three routes serve the same data to the pages. The regions are loaded once
 * while the module starts, so looking up a place later needs no waiting.
 */
import { omit } from 'es-toolkit'
import { anybody, storeStaff } from '@/api/audience'
import { getEmployee, type Registration } from '@/api/digitalMarketing/leads'
import { centreServing, getQueryFullAreas, getServiceCenterList } from '@/api/digitalMarketing/options'
import { loadRegions } from '@/utils/regions'
import { cast, type Actor } from '@server/core/cast'
import { finds } from '@server/core/lists'
import { members, users } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { storeCast } from './cast'

/**
 * Cities are wrapped as objects with a `cityId`, the form in which `centreServing` and the service
 * centre list receive them.
 */
const store = (id: string, name: string, cities: string[], people: Actor[]) => ({
  id,
  name,
  manageAreaList: cities.map(cityId => ({ cityId })),
  memberIds: people.map(one => one.memberId),
})
export type Store = ReturnType<typeof store>

/**
 * No city is listed under two stores, so a city points to at most one of them.
 */
export const stores = [
  store(
    '1',
    '杭州交付中心',
    ['3301', '3302', '3304', '3305', '3306'],
    [cast.salesperson, storeCast.secondConsultant, storeCast.thirdConsultant, cast.provinceManager],
  ),
  store(
    '2',
    '南京交付中心',
    ['3201', '3202', '3204', '3205'],
    [storeCast.nanjingFirst, storeCast.nanjingSecond, storeCast.nanjingThird, storeCast.nanjingManager],
  ),
]

/**
 * The `!` only quiets the type checker: an id that no store has still gives undefined.
 */
export const storeWithId = (id: string) => stores.find(one => one.id === id)!
export const storeServing = (city?: string) => centreServing(stores, city)

export function storeOf({ member }: Call) {
  // The first store that lists the member counts, so a person should be listed in one store only.
  const own = stores.find(one => one.memberIds.includes(member.id))
  refuseUnless(own, '您不属于任何门店，请联系管理员')
  return own
}

const peopleOf = ({ memberIds }: Store) => memberIds.map(id => members.get(id)!)
/** The people of a store who take leads. */
export const consultantsOf = (store: Store) =>
  peopleOf(store).filter(one => one.digitalMarketingRole !== 'OWNER')
/**
 * The two filters overlap on purpose of neither role: whoever is neither OWNER nor SALER appears
 * among the consultants and the managers alike.
 */
export const managersOf = (store: Store) =>
  peopleOf(store).filter(one => one.digitalMarketingRole !== 'SALER')

const provinces = await loadRegions()

/** The place that a city's code stands for. */
export function placeOfCity(code = ''): Required<Registration> {
  // The province is found by prefix and the city by its full code among that province's children.
  // A province's code alone is therefore refused.
  const province = provinces.find(one => code.startsWith(one.code))
  const city = province?.childs?.find(one => one.code === code)
  refuseUnless(province && city, '请选择上牌地')
  return {
    registrationProvince: province.code,
    registrationProvinceName: province.name,
    registrationCity: city.code,
    registrationCityName: city.name,
  }
}

serve(getServiceCenterList, anybody, () => ({ serviceCenters: stores.map(one => omit(one, ['memberIds'])) }))

serve(getQueryFullAreas, anybody, () =>
  provinces.map(({ code, name, childs = [] }) => ({
    code,
    name,
    children: childs.map(({ code, name }) => ({ code, name })),
  })),
)

// Only consultants of the caller's own store are offered. The phone comes from the user account,
// so it must be joined before the search can match it.
serve(getEmployee, storeStaff, ({ phoneOrName }, call) => ({
  employeeList: consultantsOf(storeOf(call))
    .map(({ id, name, userId }) => ({ accountId: id, name, phone: users.get(userId)!.phone }))
    .filter(({ name, phone }) => finds(phoneOrName, name, phone)),
}))
