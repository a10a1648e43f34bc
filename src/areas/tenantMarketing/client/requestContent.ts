import type { RequestContent } from '@/api/tenantMarketing/crm'
import { handOver } from '@/kit/page/handOver'

/** The request that the list hands to its page. */
export const busiData = handOver<RequestContent>('workflow-busiData')

/** A request in one sentence, and its facts. */
export function contentOf(busiBillType: string, request: RequestContent) {
  const { customerName, applyDate, newName, oldName, applyReason, transferReason } = request
  const from = request.fromAccount?.accountName
  const to = request.accounts?.accountName
  const handOver = (former?: string, next?: string, reason?: string) => ({
    原主责人: former,
    新主责人: next,
    客户名称: customerName,
    申请时间: applyDate,
    申请原因: reason,
  })
  const contents: Record<
    string,
    { headline: string; facts: Record<string, string | undefined> } | undefined
  > = {
    2: { headline: `${from}申请将${customerName}转让给${to}`, facts: handOver(from, to, transferReason) },
    3: {
      headline: `${newName}申请成为${customerName}主责人`,
      facts: handOver(oldName, newName, applyReason),
    },
    4: {
      headline: `${newName}申请成为${customerName}协助人`,
      facts: {
        申请人: newName,
        申请时间: applyDate,
        客户名称: customerName,
        客户主责人: oldName,
        申请原因: applyReason,
      },
    },
  }
  return contents[busiBillType]
}
