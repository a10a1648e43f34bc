/*
 * Turns the sites, engineers, customers and salesmen of a region into one list of markers, and
 * outlines of regions into a centre and a scale for the map. searchAll asks for the records and
 * shapes them with markerOf; shownMarkers then picks from that list by kind and by view, without a
 * new request. loadOutlines is a separate path, which reads the boundaries and hands their points
 * to scaleOf.
 */
import { meanBy, round } from 'es-toolkit'
import {
  getBoundaries,
  getFranchiseeList,
  getMapCustomerList,
  getSalesmanList,
  getServiceEngineerList,
  siteTypes,
  type Boundary,
  type MapQuery,
} from '@/api/marketing/customerResourceMap'
import type { Point } from '@/device/location'
import type { Place, Region } from '@/kit/places/maps'
import { distance } from '@/utils/coordinates'

/**
 * The order of the keys is also the order in which shownMarkers returns the kinds.
 */
export const markerKinds = {
  partsCentre: { name: '配件中心', sign: '配', tone: 'amber' },
  station: { name: '直服站', sign: '站', tone: 'teal' },
  engineer: { name: '服务人员', sign: '服', tone: 'green' },
  customer: { name: '客户', sign: '客', tone: 'blue' },
  benchmark: { name: '标杆客户', sign: '标', tone: 'red' },
  salesman: { name: '销售人员', sign: '销', tone: 'violet' },
} as const
export type MarkerKind = keyof typeof markerKinds

export interface Marker extends Place {
  kind: MarkerKind
  recordId: number
}

/**
 * The kind's fields are spread first, so that the record's own name replaces the name of the kind.
 * The id contains the kind because records of two kinds can have the same number.
 */
export const markerOf = (
  kind: MarkerKind,
  recordId: number,
  name: string,
  { longitude, latitude }: Point,
): Marker => ({
  ...markerKinds[kind],
  id: `${kind}_${recordId}`,
  kind,
  recordId,
  name: name || '-',
  longitude,
  latitude,
})

/** Moves sites at the same point apart, each a little further to the north-east. */
export function addOffsetToDuplicates<Site extends Point>(sites: Site[]) {
  // The comparison uses the untouched input, so a third site at 120 still finds two others there
  // and moves by 0.0004. Rounding to 6 places removes the noise of floating-point sums.
  return sites.map((site, index) => {
    const offset =
      0.0002 *
      sites.slice(0, index).filter(one => one.latitude === site.latitude && one.longitude === site.longitude)
        .length
    return {
      ...site,
      latitude: round(site.latitude + offset, 6),
      longitude: round(site.longitude + offset, 6),
    }
  })
}

export async function searchAll(region: MapQuery) {
  const query = { ...region, pageNum: 1, pageSize: 1000 }
  // The four lists load together, and if one request fails the whole search fails.
  const [sites, engineers, customers, salesmen] = await Promise.all([
    getFranchiseeList(query),
    getServiceEngineerList(query),
    getMapCustomerList(query),
    getSalesmanList(query),
  ])
  // Only the sites are spread; people and customers at one point stay on top of each other. The
  // filter at the end drops a marker whose record id, longitude or latitude is 0 or missing.
  return [
    ...addOffsetToDuplicates(sites).map(one =>
      markerOf(one.type === siteTypes.partsCentre ? 'partsCentre' : 'station', one.id, one.name, one),
    ),
    ...engineers.map(one =>
      markerOf('engineer', one.userId, one.userName, { longitude: one.lng, latitude: one.lat }),
    ),
    ...customers.list.map(one =>
      markerOf(one.benchmarkFlag ? 'benchmark' : 'customer', one.id, one.name, one),
    ),
    ...salesmen.list.map(one => markerOf('salesman', one.accountId, one.name, one)),
  ].filter(one => one.recordId && one.longitude && one.latitude)
}

/**
 * The limit holds for each of the two customer kinds, so up to 100 customers can show together.
 */
const mostCustomers = 50

/** The markers of the wanted kind, or of all. Of customers, only the first 50 near the view. */
export function shownMarkers(all: Marker[], wanted: string, view?: Region) {
  // The farther of the two corners gives the radius of a circle round the centre. Without a view,
  // isNear accepts every marker and reach isn't read.
  const reach = view && Math.max(distance(view.center, view.southWest), distance(view.center, view.northEast))
  const isNear = (one: Marker) => !view || distance(view.center, one) <= reach!
  return (Object.keys(markerKinds) as MarkerKind[]).flatMap(kind => {
    const ofKind = !wanted || wanted === kind ? all.filter(one => one.kind === kind) : []
    return kind === 'customer' || kind === 'benchmark'
      ? ofKind.filter(isNear).slice(0, mostCustomers)
      : ofKind
  })
}

/** The distances in km beyond which the map takes the scales 6, 7, 8 … */
const reaches = [500, 200, 100, 50, 20, 10, 5, 2, 1, 0.5, 0.2, 0.1, 0.05, 0.02]
export const countryScale = 3.5

/**
 * The map's scale for these outlines, by the point that is farthest from the centre. Ten points of each outline are enough.
 */
export function scaleOf(center: Point, outlines: Point[][]) {
  // Takes every step-th point: 25 points have step 2 and give 13 samples. Below 10 points the
  // division gives 0, and step 1 keeps them all, where a remainder by 0 would match none.
  const samples = outlines.flatMap(points => {
    const step = Math.floor(points.length / 10) || 1
    return points.filter((_, index) => index % step === 0)
  })
  // Math.max of nothing is -Infinity, which would end in the closest scale, 17, in place of the
  // whole country.
  if (!samples.length) return countryScale
  const reach = Math.max(...samples.map(point => distance(center, point))) / 1000
  // Finds the first reach that the farthest point exceeds, so the list must stay in falling order.
  // At 33 km that is 20, at position 4, which gives the scale 10.
  const position = reaches.findIndex(one => reach > one)
  return position < 0 ? 17 : 6 + position
}

export async function loadOutlines(regionCodes: string[]) {
  const answers = await Promise.all(regionCodes.map(code => getBoundaries({ code })))
  // A boundary can arrive as JSON text or as an object that is already parsed.
  const regions = answers.map(one => (typeof one === 'string' ? (JSON.parse(one) as Boundary) : one).features)
  // Only one outer ring of each feature is kept: the first ring of a polygon, or that of the first
  // part of a shape with several parts. Holes and further parts are left out.
  const outlines = regions
    .flat()
    .map(({ geometry: { type, coordinates } }) =>
      ((type === 'Polygon' ? coordinates[0] : coordinates[0][0]) as number[][]).map(
        ([longitude, latitude]) => ({ longitude, latitude }),
      ),
    )
  // Each region counts once, by the centre of its first feature. At least one region is needed,
  // since the mean of none is NaN.
  const mean = (axis: number) => meanBy(regions, ([first]) => first.properties.center[axis])
  const center = { longitude: mean(0), latitude: mean(1) }
  return { outlines, center, scale: scaleOf(center, outlines) }
}
