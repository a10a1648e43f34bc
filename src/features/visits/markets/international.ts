import dayjs from 'dayjs'
import { homeZone, internationalVisitApi, queryEngineerList, asksForVoice } from '@/api/gcustomer/visits'
import { stepPoints, visitTypes, type VisitAddress, type VisitRecord } from '@/api/visits'
import { internationalMarket } from '@/features/customerBook/markets/international'
import type { VisitMarket } from '@/features/visits/market'
import WorldPhotoGrid from '@/features/visits/rows/WorldPhotoGrid.vue'
import WorldRegionRow from '@/features/visits/rows/WorldRegionRow.vue'
import { blankVisit, isNotDepart } from '@/features/visits/visitRecord'
import { getCommonTime } from '@/utils/getCommonTime'
import { convertZoneTime, getTimezone, instantOf } from '@/utils/timeZones'

const root = '/gcustomer/visit'
const pagesByVersion = { 3: 'detail/index', 2: 'detail/detail' } as const

/** Returns the fields for a time in a request: with the phone's offset, and its zone. */
export function timeFields(time: string) {
  const actTime = dayjs(time).format()
  return { actTime, actTimeStr: actTime, timezone: getTimezone(time) }
}

const clock: VisitMarket['clock'] = (visit, time = getCommonTime()) =>
  convertZoneTime(time, getTimezone(time), visit?.timeZone || homeZone)

const phoneTime: VisitMarket['phoneTime'] = (visit, time) =>
  dayjs(instantOf(time, visit?.timeZone || homeZone)).format('YYYY-MM-DD HH:mm:ss')

/** Completes the first of the customer's voices, which the page shows, or adds an empty one. Its category is always 1. */
function completeVoices(visit: VisitRecord) {
  const [voice, ...others] = visit.customerVoiceList ?? []
  visit.customerVoiceList = [
    { voiceAttachments: [], attachments: [], ...voice, category: 1, visitId: visit.id },
    ...others,
  ]
}

/** Converts planned times to the phone's time zone. All others stay in the visit's. */
function afterLoad(visit: VisitRecord) {
  visit.timeZone ||= homeZone
  if (visit.planVisitTime) {
    const planned = dayjs(visit.planVisitTime)
    Object.assign(visit.planAddress, {
      actTime: planned.format('YYYY-MM-DD HH:mm:ss'),
      actTimeStr: planned.format(),
    })
  }
  visit.nextVisitTime &&= phoneTime(visit, visit.nextVisitTime)
  if (asksForVoice(visit)) completeVoices(visit)
}

/**
 * Returns the planned time with its offset. Unless another time was chosen, it stays as stored, whatever the phone's zone.
 */
function plannedTime({ actTime, actTimeStr = '' }: VisitAddress) {
  return actTimeStr.startsWith(actTime.replace(' ', 'T')) ? actTimeStr : dayjs(actTime).format()
}

/**
 * A step's point has the current time as `actTime`, and the planned one as `actTimeStr`. The first step's zone becomes
 * the visit's.
 */
function saveFields(visit: VisitRecord) {
  const timezone = isNotDepart(visit) ? getTimezone() : visit.timeZone
  const planVisitTime = plannedTime(visit.planAddress)
  const point = stepPoints[visit.status]
  return {
    planVisitTime,
    nextVisitTime: visit.nextVisitTime && clock(visit, visit.nextVisitTime),
    ...(point && {
      [point]: { ...visit[point], actTime: getCommonTime(), actTimeStr: planVisitTime, timezone },
    }),
  }
}

export const internationalVisits: VisitMarket = {
  book: internationalMarket,
  api: internationalVisitApi,
  engineers: queryEngineerList,
  cardHidesContact: true,
  openVisit: (open, { id, version }) =>
    open(`${root}/${pagesByVersion[version as 2 | 3] ?? 'comm/newDetail'}`, { id }),
  defaults: () => ({ ...blankVisit(), mcsId: '', mcsName: '' }),
  isLocked: ({ canEdit }) => !canEdit,
  isNotDepart,
  clock,
  phoneTime,
  afterLoad,
  saveFields,
  timeFields,
  regionRow: WorldRegionRow,
  photoGrid: WorldPhotoGrid,
  typedGoalType: visitTypes.innerWork,
  tracksPosition: false,
  checksNotice: false,
  asksForTrips: false,
  cancelsWith: 'newVisitcancel',
  listsAfterEnd: ({ hasReturnTrip }) => !hasReturnTrip,
}
