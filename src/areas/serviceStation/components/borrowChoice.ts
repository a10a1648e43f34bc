export interface BorrowChoice {
  ids: number[]
  /** Joined by commas. */
  borrowNos: string
  supplierStorehouseId: number | ''
}

declare module '@/runtime/emitter' {
  interface AppEvents {
    borrowOrderSelected: BorrowChoice
  }
}

/** What the row says that leads to the borrow orders. */
export const borrowLabel = (ids: unknown[], borrowNos = '') =>
  ids.length > 1 ? `已选${ids.length}个借件单` : borrowNos || '查看借件单'
