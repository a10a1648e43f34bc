import { ref } from 'vue'
import type { Id } from '@/api/customerBook'
import { saveCodes, type PlanCustomer, type PlanSave } from '@/api/monthPlans'
import { messageOf, refusalOf, type ServerError } from '@/api/operation'
import { useSubmit, type Submission } from '@/kit/form/useSubmit'
import { usePage } from '@/runtime/usePage'
import type { PlanMarket } from './market'
import { rowsToSave } from './rows'
import type { PlanRecord } from './shownPlan'

type Rules = Pick<Submission<void>, 'checks' | 'confirm'>

const tellFailure = (error: ServerError) => messageOf(error, refusalOf(error) ? '' : '网络超时')

/** Saves, submits and withdraws a plan. */
export function usePlanSaving({ api, withdraw }: PlanMarket, record: PlanRecord) {
  const { modal } = usePage()
  const { submit } = useSubmit(record)

  /** Returns the request that saves the plan, or also submits it. */
  const saveOf = (isSubmit: boolean): PlanSave => {
    const { id, visitMonth, marketShare, customerList } = record.data!
    return { id, visitMonth, marketShare, isSubmit, customerList: rowsToSave(customerList) }
  }

  /** Customers of colleagues, who prevent the submission. */
  const othersIds = ref<Id[]>([])

  function tellColleaguesCustomers(customers: Pick<PlanCustomer, 'customerId' | 'customerName'>[]) {
    othersIds.value = customers.map(one => one.customerId)
    const names = customers.map(one => one.customerName).join('、')
    void modal({
      title: '提交提醒',
      content: `以下客户已不由您负责，请更换或移除后再提交：${names}`,
      showCancel: false,
    })
  }

  /** Sends the plan. Any other code than "saved" is thrown as a refusal. */
  async function send(isSubmit: boolean) {
    const { code, message = '', canNotSubmitCustomerList = [] } = await api.visitPlanSave(saveOf(isSubmit))
    if (code === saveCodes.saved) return
    if (code === saveCodes.colleaguesCustomers) {
      tellColleaguesCustomers(canNotSubmitCustomerList)
      throw { refused: true }
    }
    throw { refused: true, message }
  }

  return {
    submit,
    saveOf,
    othersIds,
    tellColleaguesCustomers,
    saveDraft: (checks: Rules['checks']) =>
      submit({ checks, send: () => send(false), failed: tellFailure, leaveAfter: 0 }),
    submitPlan: (rules: Rules) =>
      submit({
        ...rules,
        send: () => send(true),
        failed: tellFailure,
        done: '提交审批成功。请等待审核',
        leaveAfter: 1500,
      }),
    withdraw: () =>
      submit({
        confirm: { content: '确定撤回审批？' },
        send: ({ auditId }) => withdraw(auditId!, '撤回审批中的拜访计划'),
        failed: '网络超时',
        done: '撤回审批成功',
        leaveAfter: 1500,
      }),
  }
}
