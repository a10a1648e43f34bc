import { uniq } from 'es-toolkit'
import { reactive } from 'vue'
import type { StationEngineers } from '@/api/toolManagement/service'

/** A choice: an engineer at a station, or a station without engineers. */
interface Leaf {
  stationId: number
  keeper?: { name: string; employeeNo: string }
}

const leavesOf = ({ franchiseeId: stationId, engineers }: StationEngineers): Leaf[] =>
  engineers?.length
    ? engineers.map(one => ({ stationId, keeper: { name: one.engineerName, employeeNo: one.workNo } }))
    : [{ stationId }]

const keyOf = ({ stationId, keeper }: Leaf) => `${stationId} ${keeper?.employeeNo}`

/** The people and stations that are to count, in the order of choice. */
export function useScope(tree: () => StationEngineers[]) {
  const chosen = reactive<Record<string, Leaf>>({})
  const has = (leaf: Leaf) => keyOf(leaf) in chosen
  const all = () => tree().flatMap(leavesOf)
  const add = (leaves: Leaf[]) => leaves.forEach(leaf => (chosen[keyOf(leaf)] = leaf))
  const drop = (leaves: Leaf[]) => leaves.forEach(leaf => delete chosen[keyOf(leaf)])
  const isAllChosen = () => all().some(leaf => leaf.keeper) && all().every(has)

  return {
    chosen,
    leavesOf,
    has,
    isAllChosen,
    /** Ticks all `leaves`, or unticks them if all are ticked. */
    toggle: (leaves: Leaf[]) => (leaves.every(has) ? drop(leaves) : add(leaves)),
    toggleSelectAll() {
      const wasAll = isAllChosen()
      drop(Object.values(chosen))
      if (!wasAll) add(all())
    },
    plan() {
      const keys = all().map(keyOf)
      const leaves = Object.values(chosen).filter(leaf => keys.includes(keyOf(leaf))) // without people who have left
      const keeperList = leaves.flatMap(({ keeper, stationId }) => (keeper ? [{ ...keeper, stationId }] : []))
      const stationIds = uniq([...keeperList, ...leaves].map(one => one.stationId))
      return {
        keeperList,
        stationIds,
        allStationFlag: tree().length > 0 && stationIds.length === tree().length,
      }
    },
  }
}

export type Scope = ReturnType<typeof useScope>
