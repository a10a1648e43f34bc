import dayjs from 'dayjs'
import { reactive } from 'vue'
import {
  changeTypes,
  isAdded,
  isCareRow,
  isKept,
  planStatuses,
  type ChangeLogReq,
  type PlanCustomer,
} from '@/api/monthPlans'
import { onResult } from '@/kit/page/handOver'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { customerData, customerDataItem, type RowAnswer } from './handOvers'
import type { PlanMarket } from './market'
import { rowsAfter } from './rows'
import type { PlanRecord } from './shownPlan'

const { draft, approved, unsaved } = planStatuses

/** Opens a special form for editing a target row, if there is one, and returns whether it has. */
export type OpenOwnForm = (row: PlanCustomer, visitMonth: string) => boolean

/** Changes the rows of a plan: opens their forms, takes the results, and asks before some changes. */
export function usePlanRows({ root }: PlanMarket, record: PlanRecord, openOwnForm?: OpenOwnForm) {
  const { open } = usePage()
  const plan = () => record.data!
  const month = () => dayjs(plan().visitMonth).format('YYYY-MM')

  const takeAnswer = (answer: RowAnswer) => (plan().customerList = rowsAfter(plan().customerList, answer))
  onResult(customerDataItem, takeAnswer, record)

  /** Hands a form what it needs to know about the plan and the row. */
  function handOn(changeType: string, row?: PlanCustomer, changeLogReq?: ChangeLogReq) {
    const { id, status, visitMonth, customerList } = plan()
    customerData.set({
      changeType,
      id,
      status,
      visitMonth,
      changeLogReq,
      selectCustomerItem: row,
      customerIdList: customerList.filter(isKept).map(one => one.customerId),
      isLastMonthPlan: row && !row.buyMonth,
    })
  }

  function openForm(changeType: string, row?: PlanCustomer, reason?: ChangeLogReq) {
    handOn(changeType, row, reason)
    if (row && isCareRow(row)) return void open(`${root}/add/relationship`, { visitMonth: month() })
    if (changeType === changeTypes.edit && openOwnForm?.(row!, month())) return
    open(`${root}/add/index`, { visitMonth: month() })
  }

  /** The change that the popup asks about. */
  const change = reactive({ show: false, type: '', row: undefined as PlanCustomer | undefined })
  const ask = (type: string, row: PlanCustomer) => void Object.assign(change, { show: true, type, row })

  return {
    month,
    openForm,
    change,
    ask,
    needsReason: () => record.data?.status === approved && !(change.row && isAdded(change.row)),

    addCareRow() {
      handOn(changeTypes.add)
      open(`${root}/add/relationship`, { visitMonth: month() })
    },
    /** Takes a care row off the page, after the server has deleted it. */
    dropRow: (id: PlanCustomer['id']) =>
      (plan().customerList = plan().customerList.filter(row => row.id !== id)),

    replace(row: PlanCustomer) {
      if (row.isSyncOrderCustomer) toast('同步订单调度表客户不支持更换')
      else if (isAdded(row)) openForm(changeTypes.replace, row)
      else ask(changeTypes.replace, row)
    },
    edit(row: PlanCustomer) {
      const { status } = plan()
      const isFree =
        status === draft ||
        status === unsaved ||
        isAdded(row) ||
        isCareRow(row) ||
        row.hasChangedCustomer === '1'
      if (isFree) openForm(changeTypes.edit, row)
      else ask(changeTypes.edit, row)
    },
  }
}
