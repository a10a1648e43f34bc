import type { SelfBorrowOrder } from '@/api/serviceStation/borrowOrder'
import { handOver } from '@/kit/page/handOver'
import { exactNumber } from '@/utils/number'

interface BorrowChoice {
  ids: number[]
  /** Joined by commas. */
  borrowNos: string
  supplierStorehouseId: number | ''
}

export const chosenBorrowings = handOver<BorrowChoice>('borrowOrderSelected')

/** The text of the row that opens the borrow orders. */
export const borrowLabel = (ids: unknown[], borrowNos = '') =>
  ids.length > 1 ? `已选${ids.length}个借件单` : borrowNos || '查看借件单'

/** The query of the page that chooses borrow orders: those that are chosen already. */
export const borrowQuery = (chosen: {
  borrowIds: number[]
  borrowNos: string
  supplierStorehouseId?: number | ''
}) => ({ nos: chosen.borrowNos, ids: chosen.borrowIds.join(), storehouseId: chosen.supplierStorehouseId })

/** Reads the chosen borrow orders from the query that `borrowQuery` made. */
export function chosenBefore({ nos = '', ids = '', storehouseId = '' }): SelfBorrowOrder[] {
  const numbers = nos.split(',')
  return ids.split(',').flatMap((id, place) =>
    id && numbers[place]
      ? {
          id: exactNumber(id),
          borrowNo: numbers[place],
          supplierStorehouseId: exactNumber(storehouseId),
          materialStorehouseInfos: [],
        }
      : [],
  )
}
