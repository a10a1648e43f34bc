import { isEqual, isNil, mapValues, omit, omitBy } from 'es-toolkit'
import { reactive, ref } from 'vue'
import type { CustomerListItem } from '@/api/customerBook'
import { changeTypes, firstOfMonth, optTypes, planStatuses, type PlanCustomer } from '@/api/monthPlans'
import type { Check } from '@/kit/form/useSubmit'
import { useRecord } from '@/kit/page/useRecord'
import { usePageQuery } from '@/runtime/usePage'
import { isEmpty } from '@/utils/form'
import { customerData, handBack } from './handOvers'
import type { PlanMarket } from './market'
import { blankTransport, blankTruck, changedUnlessNew, formOf, markedTrucks } from './rows'

const deepTexts = (value: unknown): unknown =>
  value && typeof value === 'object'
    ? mapValues(omitBy(value as Record<string, unknown>, isEmpty), deepTexts)
    : String(value)

/** A "百大客户" of type V is visited daily. */
export function presetVisits({ classificationName, typeName = '' }: Partial<PlanCustomer>) {
  const counts: Record<string, string> = classificationName === '百大客户' ? { A: '4', V: '30' } : { V: '4' }
  return counts[typeName[0]] ?? '15'
}

/** The form of a target row: what it was handed, choosing its customer, and handing the row back. */
export function useTargetForm({ api, root }: PlanMarket) {
  const { visitMonth = '' } = usePageQuery(`${root}/add/index`)
  const {
    changeType = changeTypes.add,
    status,
    selectCustomerItem,
    customerIdList,
    changeLogReq,
  } = customerData.get() ?? {}
  const handed = changeType === changeTypes.add ? undefined : selectCustomerItem

  const params = reactive(formOf(handed))
  params.buyMonth = params.buyMonth?.slice(0, 7)
  if (!params.intentionList.length) params.intentionList.push(blankTruck())
  if (changeType === changeTypes.replace) params.customerName = ''
  const atFirst = deepTexts(params)
  const isChanged = () => !isEqual(atFirst, deepTexts(params))

  const history = useRecord(
    () =>
      params.customerId
        ? api.visitPlanCustomerCheck({ customerId: params.customerId, visitMonth })
        : undefined,
    { failed: '获取客户购买历史数据报错', watch: () => params.customerId },
  )

  const chosenId = ref<number>()
  useRecord(
    async () =>
      chosenId.value === undefined
        ? undefined
        : ((await api.customerTransport({ customerId: chosenId.value })) ?? {}),
    {
      failed: '获取客户运力数据报错',
      watch: () => chosenId.value,
      loaded: known =>
        Object.assign(params, blankTransport(), omitBy(omit(known, ['id', 'customerId']), isNil)),
    },
  )

  function choose({
    id,
    name,
    classificationName = '',
    customerCate,
    customerCateName,
    ...customer
  }: CustomerListItem) {
    const { typeName = '', levelName = '' } = customer.typeName && customer.levelName ? customer : {}
    const labels = {
      classificationName,
      customerCate,
      customerCateName,
      typeName,
      levelName,
      rollMonthLabel: '',
    }
    const typeLevelName = typeName && typeName[0] + levelName[0]
    Object.assign(params, labels, {
      customerId: id,
      customerName: name,
      typeLevelName,
      visitFrequencyNum: presetVisits(labels),
    })
    chosenId.value = id
  }

  const addReason = ref('')
  const needsAddReason = status === planStatuses.approved && changeType === changeTypes.add

  /** They follow the form's own. */
  const lastChecks = (): Check[] => [
    [needsAddReason && isEmpty(addReason.value), '请输入审批通过后新增目标客户理由'],
    [
      changeType === changeTypes.edit &&
        !isChanged() &&
        (status === planStatuses.rejected || status === planStatuses.approved),
      '您未修改任何信息，请修改后提交',
    ],
  ]

  function finish(fields: Partial<PlanCustomer>) {
    const intentionList = markedTrucks(params.intentionList, handed?.intentionList)
    const row: PlanCustomer = {
      ...params,
      ...fields,
      intentionList,
      buyMonth: firstOfMonth(params.buyMonth!),
    }
    if (needsAddReason)
      row.changeLogReq = { changeType: 4, changeTypeName: '新增客户', addReason: addReason.value }
    if (changeType === changeTypes.replace) row.hasChangedCustomer = '1'
    if (handed && isChanged()) row.optType = changedUnlessNew(handed)
    if (row.optType === optTypes.changed && changeLogReq) row.changeLogReq = changeLogReq
    return handBack({ changeType, selectCustomerItem: row })
  }

  return {
    visitMonth,
    changeType,
    customerIdList,
    params,
    history,
    choose,
    addReason,
    needsAddReason,
    lastChecks,
    finish,
  }
}
