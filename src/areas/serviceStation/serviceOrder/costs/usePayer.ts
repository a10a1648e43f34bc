import { isEqual } from 'es-toolkit'
import { computed, reactive, toRefs, type Ref } from 'vue'
import { getCostOrderDetail, type CostOrder } from '@/api/serviceStation/cost'
import {
  asCustomInfo,
  blankCustomer,
  customerKeys,
  getCustomerDetail,
  invoiceChoiceOf,
  invoiceFlags,
  type InvoiceFlag,
  type StationCustomer,
} from '@/api/serviceStation/customer'
import { untouched } from '@/kit/form/untouched'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { useRecord } from '@/kit/page/useRecord'

/** The payer of a repair, and whether he wants an invoice. The stored payer fills the form. */
export function usePayer(workOrderId: number, cost: Ref<CostOrder | undefined>, isOpen: Ref<boolean>) {
  const payer = reactive({ customInfo: blankCustomer(), invoiceFlag: invoiceFlags.wanted as InvoiceFlag })
  const fill = untouched(payer)
  /** Fills in a stored payer, unless the user has typed another. Only a person can decline the invoice. */
  function take(customer: StationCustomer, flag?: number) {
    const info = asCustomInfo(customer)
    fill({ customInfo: info })
    const choice = info.orgType === 'ENTERPRISE' ? invoiceFlags.wanted : invoiceChoiceOf(flag)
    if (isEqual(payer.customInfo, info)) fill({ invoiceFlag: choice })
  }
  const crmNo = computed(() => cost.value?.crmNo)
  const known = useRecord(() => (crmNo.value ? getCustomerDetail({ crmNo: crmNo.value }) : undefined), {
    failed: false,
    watch: () => crmNo.value,
    loaded: customer => take(customer, cost.value!.invoiceFlag),
  })
  /** Whether the stored payer has been filled in, if there is one. Only later changes are typed by the user. */
  const isFilled = computed<boolean>(
    before => before || Boolean(cost.value && (!crmNo.value || known.data || known.status === 'failed')),
  )
  useUnsaved(`payer/${workOrderId}`, () => (isFilled.value && isOpen.value ? payer : undefined), {
    keys: customerKeys,
  })

  /** Takes the changes of colleagues. If they have chosen another payer, the user has to check him. */
  async function catchUp() {
    const { crmNo: named, invoiceFlag: flag } = await getCostOrderDetail({ id: workOrderId })
    if (!named) return
    const shown = payer.customInfo
    take(await getCustomerDetail({ crmNo: named }), flag)
    if (named !== crmNo.value && payer.customInfo !== shown)
      throw { message: '同事刚刚更换了付款客户，请核对' }
  }
  return { ...toRefs(payer), catchUp }
}
