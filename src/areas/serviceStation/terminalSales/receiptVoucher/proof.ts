import { messageOf } from '@/api/operation'
import type { PaymentRow } from '@/api/serviceStation/payment'
import { hostedFolder, type PaymentRecord, type Proof } from '@/api/serviceStation/receiptVoucher'
import type { VisitPhoto } from '@/api/uploads'
import { FILE_HOST_URL } from '@/config'
import { downloadFile, openFile } from '@/device/localFiles'
import { handOver } from '@/kit/page/handOver'
import type { usePage } from '@/runtime/usePage'
import type { Check } from '@/utils/checks'
import { log } from '@/utils/logger'

/** The choice for a voucher: the transfer for an order, or the orders for a transfer. */
export const chosenFlow = handOver<PaymentRecord>('recordSelected')
export const chosenOrders = handOver<PaymentRow[]>('ordersSelected')

export const blankProof = () => ({
  vouchers: [] as VisitPhoto[],
  letters: [] as VisitPhoto[],
  remark: '',
  /** The text below each list of pictures. */
  notes: {} as Partial<Record<'vouchers' | 'letters', { text: string; hasFailed?: boolean }>>,
})
export type ProofForm = ReturnType<typeof blankProof>

export const proofChecks = ({ vouchers, letters }: ProofForm, needsLetter: boolean): Check[] => [
  [!vouchers.length, '请上传支付凭证'],
  [needsLetter && !letters.length, '请上传三方付款函'],
]

export const sentProof = ({ vouchers, letters, remark }: ProofForm, statementCode: string): Proof => ({
  statementCode,
  voucherFileUrl: vouchers[0]?.url ?? '',
  thirdFileUrl: letters[0]?.url ?? '',
  remark,
})

export const hostedFile = (name: string) => FILE_HOST_URL + encodeURI(`${hostedFolder}/${name}`)

/** Downloads a template and opens it, in up to three attempts. A failure only goes to the log. */
export async function openTemplate(name: string, { after }: Pick<ReturnType<typeof usePage>, 'after'>) {
  try {
    const file = await downloadFile(hostedFile(`${name}.docx`), { name: `${name}.docx` })
    const open = () => openFile(file)
    const again = () => after(1000, open)
    await after(0, open)
      .catch(again)
      .catch(again)
      .catch(() => log('文档操作失败: 无法打开文档'))
  } catch (error) {
    log(`文档操作失败: ${messageOf(error)}`)
  }
}
