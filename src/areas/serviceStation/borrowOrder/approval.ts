import { useTemplateRef } from 'vue'
import * as api from '@/api/serviceStation/borrowOrder'
import { useSubmit, type Submission } from '@/kit/form/useSubmit'
import type { LoadedRecord } from '@/kit/page/useRecord'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'
import { isFactoryUser } from '@/areas/serviceStation/components/station'

/** Whether the user may use the newer operations. */
async function checkBorrowGray() {
  const answer = await api.grayInGray({ scene: 'borrow_renewal' }).catch(() => undefined)
  return [answer, (answer as { data?: unknown })?.data].some(one => one === 1 || one === '1')
}

type ById = typeof api.withdrawBorrowOrder
type Saved = { id: number; key?: string }

/** Uses the `newer` operation where the user may. `order` may be a promise, while the order is being saved. */
const either = (newer: ById, older: ById) => async (order: Saved | Promise<Saved>) => {
  const [{ id, key }, mayUseNewer] = await Promise.all([order, checkBorrowGray()])
  await (mayUseNewer ? newer : older)({ id }, { key })
}
export const submitBorrowing = either(api.borrowAuditSubmit, api.submitBorrowOrderApproval)
export const withdrawBorrowing = either(api.borrowAuditWithdraw, api.withdrawBorrowOrder)

export const question = (content: string) => ({ title: '提示', content })
export const lastQuestion = question('确定要提交审批吗？提交后将无法修改')

/** The texts of an act on an order: "撤回中...", "撤回成功", "撤回失败". */
export const textsOf = (verb: string, dots = '...') => ({
  loading: `${verb}中${dots}`,
  done: `${verb}成功`,
  failed: `${verb}失败`,
})

/** An order without a borrower counts as the user's own. If it isn't, the server refuses. */
export const isOwn = ({ borrowerWorkNo }: { borrowerWorkNo?: string }) =>
  !isFactoryUser() && (!borrowerWorkNo || borrowerWorkNo === useUserStore().employeeInfo?.workNo)
export const isEditable = (order: { borrowerWorkNo?: string; status: api.OrderStatus }) =>
  isOwn(order) && api.editableStatuses.includes(order.status)

/** Returns the function that asks the user, and then sends an act on an order. */
export function useActs(record?: LoadedRecord<object>, dots?: string) {
  const { submit } = useSubmit(record)
  return (verb: string, asked: string, send: () => Promise<void>, then: Partial<Submission<void>>) =>
    submit({ ...textsOf(verb, dots), confirm: question(asked), send, ...then })
}

type Refreshable = { refresh: () => unknown }
/**
 * Returns the function that reloads an order's page with its `approval` and `log`: now, and after `wait` ms, when the
 * approval has reached the order.
 */
export function useReload(records: Refreshable[], wait: number) {
  const { after } = usePage()
  const blocks = [useTemplateRef<Refreshable>('approval'), useTemplateRef<Refreshable>('log')]
  const reload = () => Promise.all([...records, ...blocks.map(one => one.value)].map(one => one?.refresh()))
  return () => {
    void after(wait, reload)
    return reload()
  }
}
