import { isNil, omit, omitBy } from 'es-toolkit'
import { ref } from 'vue'
import type { CustomerListItem } from '@/api/customerBook'
import type { CustomerClaim, PlanCustomer } from '@/api/monthPlans'
import { blankTransport } from '@/features/customerBook/customerForm'
import { untouched } from '@/kit/form/untouched'
import { useRecord } from '@/kit/page/useRecord'
import { usePage } from '@/runtime/usePage'
import type { PlanMarket } from './market'
import type { RowForm } from './rows'

/** Returns the number of visits a month by a customer's class and type: a "百大客户" of type V is visited daily. */
export function presetVisits({ classificationName, typeName = '' }: Partial<PlanCustomer>) {
  const counts: Record<string, string> = classificationName === '百大客户' ? { A: '4', V: '30' } : { V: '4' }
  return counts[typeName[0]] ?? '15'
}

/** Chooses the customer of a target row, and loads his history and transport data. */
export function useTargetCustomer(
  api: PlanMarket['api'],
  params: RowForm,
  { visitMonth, visitsFor }: { visitMonth: string; visitsFor?: typeof presetVisits },
) {
  const { modal } = usePage()
  const chosenId = ref<number>()
  const initialId = params.customerId

  /** Drops a customer who is a colleague's target, with his transport data. */
  function dropColleaguesTarget({ targetMonthFlag, subCompanyName = '', accountName = '' }: CustomerClaim) {
    if (!targetMonthFlag || params.customerId === initialId) return
    chosenId.value = undefined
    Object.assign(params, blankTransport(), { customerId: '', customerName: '' })
    const content = `该客户已是${subCompanyName}${accountName}当月的目标客户，请选择其他客户`
    void modal({ title: '提示', content, showCancel: false })
  }

  const history = useRecord(
    () =>
      params.customerId
        ? api.visitPlanCustomerCheck({ customerId: params.customerId, visitMonth })
        : undefined,
    { failed: '获取客户购买历史数据报错', watch: () => params.customerId, loaded: dropColleaguesTarget },
  )

  /** Fills in the customer's transport data, but not over what was typed since he was chosen. */
  let fill = untouched(params)
  useRecord(
    async () =>
      chosenId.value === undefined
        ? undefined
        : ((await api.customerTransport({ customerId: chosenId.value })) ?? {}),
    {
      failed: '获取客户运力数据报错',
      watch: () => chosenId.value,
      loaded: known => fill({ ...blankTransport(), ...omitBy(omit(known, ['id', 'customerId']), isNil) }),
    },
  )

  /** Choosing the same customer again changes nothing. */
  function choose({
    id,
    name,
    classificationName = '',
    customerCate,
    customerCateName,
    ...customer
  }: CustomerListItem) {
    if (params.customerName && params.customerId === id) return
    const { typeName = '', levelName = '' } = customer.typeName && customer.levelName ? customer : {}
    const labels = {
      classificationName,
      customerCate,
      customerCateName,
      typeName,
      levelName,
      rollMonthLabel: '',
    }
    // Clears the last customer's data before the new ones load.
    if (params.customerId && params.customerId !== id) Object.assign(params, blankTransport())
    const typeLevelName = typeName && typeName[0] + levelName[0]
    Object.assign(params, labels, {
      customerId: id,
      customerName: name,
      typeLevelName,
      visitFrequencyNum: visitsFor?.(labels) ?? params.visitFrequencyNum,
    })
    fill = untouched(params)
    chosenId.value = id
  }

  return { history, choose }
}
