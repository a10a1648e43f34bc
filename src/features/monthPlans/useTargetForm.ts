import { isEqual, mapValues, omitBy } from 'es-toolkit'
import { reactive } from 'vue'
import { changeTypes, firstOfMonth, optTypes, planStatuses, type PlanCustomer } from '@/api/monthPlans'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { useSubmit } from '@/kit/form/useSubmit'
import { usePage, usePageQuery } from '@/runtime/usePage'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { addsUp, remainOrderNum, transportChecks } from './demand'
import { handBack, rowRequest } from './handOvers'
import type { PlanMarket } from './market'
import { blankTruck, formOf, markedTrucks, markOfChanged, type RowForm } from './rows'
import { useTargetCustomer, type presetVisits } from './useTargetCustomer'

/** Returns the filled-in values as texts, for comparing forms: a number is the same as its text. */
const deepTexts = (value: unknown): unknown =>
  value && typeof value === 'object'
    ? mapValues(omitBy(value as Record<string, unknown>, isEmpty), deepTexts)
    : String(value)

const titles: Record<string, string | undefined> = {
  [changeTypes.replace]: '更换目标客户',
  [changeTypes.edit]: '修改目标客户',
}

export type TargetForm = ReturnType<typeof useTargetForm>

/** Returns the form of a target row: it takes the row from the plan page, and hands it back. */
export function useTargetForm({ api, root }: PlanMarket, visitsFor?: typeof presetVisits) {
  const { modal } = usePage()
  const { submit } = useSubmit()
  const { visitMonth = '' } = usePageQuery(`${root}/add/index`)
  const {
    changeType = changeTypes.add,
    status,
    selectCustomerItem,
    customerIdList,
    changeLogReq,
  } = rowRequest() ?? {}
  const original = changeType === changeTypes.add ? undefined : selectCustomerItem

  const params = reactive(formOf(original))
  params.buyMonth = params.buyMonth?.slice(0, 7)
  if (!params.intentionList.length) params.intentionList.push(blankTruck())
  if (changeType === changeTypes.replace) params.customerName = ''
  const initialTexts = deepTexts(params)
  const isChanged = () => !isEqual(initialTexts, deepTexts(params))

  const { history, choose } = useTargetCustomer(api, params, { visitMonth, visitsFor })
  const change = reactive({ addReason: '' })
  useUnsaved([root, visitMonth, changeType, original?.customerId].join('/'), () => ({ params, change }))

  const needsAddReason = status === planStatuses.approved && changeType === changeTypes.add

  /** Checks that come after the form's own. */
  const lastChecks = (): Check[] => [
    [needsAddReason && isEmpty(change.addReason), '请输入审批通过后新增目标客户理由'],
    [
      changeType === changeTypes.edit &&
        !isChanged() &&
        (status === planStatuses.rejected || status === planStatuses.approved),
      '您未修改任何信息，请修改后提交',
    ],
  ]

  /** Hands the row to the plan page, marked and with the reason of its change. */
  function finish() {
    const intentionList = markedTrucks(params.intentionList, original?.intentionList)
    const row: PlanCustomer = {
      ...params,
      buyNum: remainOrderNum(params),
      intentionList,
      buyMonth: firstOfMonth(params.buyMonth!),
    }
    if (needsAddReason)
      row.changeLogReq = {
        changeType: Number(changeTypes.add),
        changeTypeName: '新增客户',
        ...change,
      }
    if (changeType === changeTypes.replace) row.hasChangedCustomer = '1'
    if (original && isChanged()) row.optType = markOfChanged(original)
    if (row.optType === optTypes.changed && changeLogReq) row.changeLogReq = changeLogReq
    return handBack({ changeType, selectCustomerItem: row, original })
  }

  /** Hands the row back, if it passes the market's own checks and then the common ones. */
  const confirm = (ownChecks: (row: RowForm) => Check[]) =>
    submit({
      checks: () => [
        ...ownChecks(params),
        ...(addsUp(params) ? [...transportChecks(params), ...lastChecks()] : []),
      ],
      confirm() {
        const content = '当前需求总台数不等于已成单台数+丢单台数+待满足需求台数，请进行调整'
        if (!addsUp(params)) void modal({ content, showCancel: false })
        return addsUp(params)
      },
      send: finish,
      leaveAfter: 0,
    })

  return {
    title: titles[changeType],
    visitMonth,
    changeType,
    customerIdList,
    params,
    history,
    choose,
    change,
    needsAddReason,
    confirm,
  }
}
