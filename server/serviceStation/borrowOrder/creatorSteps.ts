import { editableStatuses, orderStatus } from '@/api/serviceStation/borrowOrder'
import { withdraw } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import type { Collection, Stored } from '@server/core/database'
import { operationLog } from '@server/core/operationLog'
import { nameOf } from '@server/core/people'
import { statusChanged, refuseUnless } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import type { Order } from './kinds'

type ById = { id: number }

/** The steps that only the creator of a borrow order or return order can take. */
export function creatorSteps<Kind extends Order>(
  orders: Collection<Kind>,
  seen: (call: Call) => { need(id: number): Stored<Kind> },
  busiType: string,
) {
  const log = operationLog(
    busiType,
    (id, call) => seen(call).need(id),
    () =>
      orders.demo().map(({ id, memberId, createTime }) => ({
        busiId: id,
        operatorName: nameOf(memberId),
        operateContent: '创建单据',
        operateTime: createTime,
      })),
  )
  const change = (id: number, changes: Partial<Order>) => orders.update(id, changes as Partial<Kind>)

  /** Logs a step, and returns its order. Refuses others than the creator, and orders in other statuses. */
  function begin(action: string, id: number, call: Call, statuses = editableStatuses) {
    const order = seen(call).need(id)
    refuseUnless(order.memberId === call.member.id, '只有创建人可以进行该操作')
    refuseUnless(statuses.includes(order.status), statusChanged)
    log(id, call.member, action)
    return order
  }

  return {
    begin,
    create(order: Kind, { member }: Call) {
      const { id } = orders.insert(order)
      log(id, member, '创建单据')
      return id
    },
    /** `ask` checks the order, starts its request, and returns the approval's id. */
    submit:
      (ask: (order: Stored<Kind>) => number) =>
      ({ id }: ById, call: Call) => {
        const auditId = ask(begin('提交审批', id, call))
        change(id, { status: orderStatus.inApproval, submitTime: nowText(), auditId })
      },
    withdraw({ id }: ById, call: Call) {
      withdraw(begin('撤回审批', id, call, [orderStatus.inApproval]).auditId, call.member)
    },
    discard({ id }: ById, call: Call) {
      change(begin('废弃单据', id, call).id, { status: orderStatus.discarded })
    },
  }
}
