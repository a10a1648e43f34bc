import {
  getWithdrawNew,
  remindReceipt,
  revokeReceipt,
  type SignOffReceipt,
} from '@/api/marketing/shippingReceipt'
import { messageOf } from '@/api/operation'
import { useSubmit } from '@/kit/form/useSubmit'
import { useTelling } from './receipts'

/** The actions on a receipt that is being signed. */
export function useSealActions(refresh: () => Promise<void>) {
  const { submit } = useSubmit()
  const tell = useTelling()

  const sealAction =
    (title: string, lines: string[], operation: typeof remindReceipt) =>
    ({ id }: SignOffReceipt) =>
      submit({
        confirm: { title, content: lines.join('\r\n') },
        loading: `${title}中...`,
        send: () => operation([id]),
        failed: error => tell(messageOf(error, `${title}失败`)),
        next: () => tell(`${title}成功`).then(refresh),
      })

  function cancelAudit(row: SignOffReceipt) {
    const [contract, buyer] = (['contractNumber', 'buyer'] as const).map(
      field => row[field] || row.confirmTruckSignDTO?.[field] || '-',
    )
    return submit({
      confirm: {
        title: '撤销审批',
        content: `确定要取消合同${contract}(${buyer})的车辆签收单审批吗？`,
      },
      send: () => getWithdrawNew({ auditId: row.auditFlowId! }),
      failed: '审批撤回时发生了错误!',
      done: '审批撤回成功!',
      next: refresh,
    })
  }

  return {
    urgeSign: sealAction(
      '催办签章',
      ['请确定是否催办所勾选的签章进展?', '请注意仅会催办已认证未处理的签约方'],
      remindReceipt,
    ),
    revokeSign: sealAction(
      '撤销签章',
      [
        '请确定是否撤销所勾选的电子签章任务?',
        '请注意一经撤销将无法恢复，需要重新发起新的签章任务，请谨慎操作！',
      ],
      revokeReceipt,
    ),
    cancelAudit,
  }
}
