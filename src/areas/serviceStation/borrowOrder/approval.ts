import * as api from '@/api/serviceStation/borrowOrder'

/** Asked anew each time. A failure means no. */
async function checkBorrowGray() {
  const answer = await api.grayInGray({ scene: 'borrow_renewal' }).catch(() => undefined)
  return [answer, (answer as { data?: unknown })?.data].some(one => one === 1 || one === '1')
}

export const submitBorrowing = async (id: number) =>
  ((await checkBorrowGray()) ? api.borrowAuditSubmit : api.submitBorrowOrderApproval)({ id })

export const withdrawBorrowing = async (id: number) =>
  ((await checkBorrowGray()) ? api.borrowAuditWithdraw : api.withdrawBorrowOrder)({ id })

export const question = (content: string) => ({ title: '提示', content })
export const lastQuestion = question('确定要提交审批吗？提交后将无法修改')

/** The texts of an act on an order: "撤回中...", "撤回成功", "撤回失败". */
export const textsOf = (verb: string, dots = '...') => ({
  loading: `${verb}中${dots}`,
  done: `${verb}成功`,
  failed: `${verb}失败`,
})

export const isEditable = (order: { isCreator: boolean; status: number }) =>
  order.isCreator && api.editableStatuses.includes(order.status)
