import { sortBy } from 'es-toolkit'
import { pointTypes, type RefuelPoint, type RefuelPointData } from '@/api/marketing/energyCalculation'
import { say } from '@/areas/marketing/crm/visit/energyCalculation/common'

/** The designated points: the start, those on the way by their distance, and the end. */
export const designatedPoints = (points: RefuelPoint[]) =>
  sortBy(
    points.filter(point => point.isPreset === 1),
    [({ type = 0 }) => [1, 0, 2][type], ({ distance }) => distance ?? 0],
  )

export const endName = (type?: number) =>
  type ? say(type === pointTypes.start ? 'startPoint' : 'endPoint') : undefined

/** The designated points as they are sent. Those on the way are named by their position. */
export const sentPoints = (points: RefuelPoint[]) =>
  designatedPoints(points).map(({ type = 0, distance }, index) => ({
    name: endName(type) ?? String(index + 1),
    distance: type ? distance : (distance ?? 0),
    type,
  }))

/** The tables of the two trips. Each row has the leg to the next point, and the turning point stands in both tables. */
export function tablesOf(points: RefuelPointData[] = []) {
  const shown = points.filter(point => point.isShow === 1)
  const turn = Math.max(
    0,
    shown.findIndex((point, index) => index > 0 && point.type === pointTypes.end),
  )
  const rowsOf = (trip: RefuelPointData[]): RefuelPointData[] =>
    trip.length < 2
      ? []
      : trip.map((point, index) => ({
          ...point,
          energy: trip[index + 1]?.energy,
          mileage: trip[index + 1]?.mileage,
        }))
  return { outReplenishment: rowsOf(shown.slice(0, turn + 1)), backReplenishment: rowsOf(shown.slice(turn)) }
}
