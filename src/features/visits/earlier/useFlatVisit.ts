import { isEqual, mapValues, omit, pick } from 'es-toolkit'
import { computed, toRaw, watch } from 'vue'
import { unanswered, type Id } from '@/api/customerBook'
import { flatPoints, nestedPoints, stages } from '@/api/flatVisits'
import { messageOf } from '@/api/operation'
import { firstStatusOf, visitStatuses, visitTypes } from '@/api/visits'
import { useCall } from '@/features/visits/callRecord'
import type { VisitMarket } from '@/features/visits/market'
import { isEntered } from '@/features/visits/positioning'
import { useStepQuestions } from '@/features/visits/useStepQuestions'
import { withFullAddress } from '@/features/visits/visitRecord'
import { useSubmit } from '@/kit/form/useSubmit'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'
import { firstWrong } from '@/utils/checks'
import { getCommonTime } from '@/utils/getCommonTime'
import { exactNumber } from '@/utils/number'
import { dialled } from '@/utils/phoneNumbers'
import { addressFields } from '@/utils/regions'
import { canEditFlat, flatBuyWillChecks, flatStepChecks, type FlatVisit } from './rules'

/** The step that follows each status. */
const steps = [
  { button: '出发拜访', operation: 'getVisitSetOut', done: '出发拜访成功' },
  { button: '开始拜访', operation: 'getVisitStart', done: '开始拜访成功' },
  { button: '拜访结束', operation: 'getVisitFinsh', done: '结束拜访成功' },
] as const

/** Loads a flat visit, and takes it through its steps. Each step saves first. */
export function useFlatVisit(market: VisitMarket, id: Id, openCustomer: (visit: FlatVisit) => unknown) {
  const { api, book } = market
  const accountId = useUserStore().userData?.accountId
  const { modal, loading, open, redirect, after } = usePage()
  const { askToComplete } = useStepQuestions(market)
  const call = useCall({ recordCall: api.recordCallPhone })

  async function load(): Promise<FlatVisit> {
    const flat = await api.getVisitDetails({ id })
    if (flat.status === firstStatusOf(flat.visitType)) flat.planVisitTime ||= getCommonTime()
    const points = nestedPoints(flat)
    const next = points[stages[flat.status]]
    if (next?.province) next.positioningAddress = '-' // counts as entered, so that it isn't located again
    else if (next) next.actTime = getCommonTime()
    return { ...flat, id: exactNumber(id), nextVisitType: flat.nextVisitType || visitTypes.offline, points }
  }

  /** Opens the page for the visit's version, since lists may lead here with any visit. */
  function openItsPage({ id, version, visitType }: FlatVisit) {
    if (version === 1 && Number(visitType) !== visitTypes.lead)
      redirect(`${book.root}/visit/comm/newDetail`, { id })
    else market.openVisit(redirect, { id, version, visitType: Number(visitType) })
  }

  const record = useRecord(() => (id ? load() : ''), {
    loaded: visit => void (visit.version && openItsPage(visit)),
    takeState(held, visit) {
      visit.status = held.status ?? visitStatuses.expired
      // Steps that weren't taken show the present time, unless the visit has ended.
      for (const stage of stages) visit.points[stage].actTime = (held.points ?? visit.points)[stage].actTime
    },
  })
  /** Returns whether this field counts as typed. The status and a located place don't. */
  function isTyped(field: keyof FlatVisit, visit: FlatVisit) {
    if (field !== 'points') return field !== 'status'
    const { points, status } = visit
    const next = points[stages[status]]
    return (next && isEntered(next)) || !isEqual(toRaw(points.plan), nestedPoints(visit).plan)
  }
  // A visit of another version has its own page, and its own draft.
  const visitToChange = () =>
    record.data && canEditFlat(record.data) && !record.data.version ? record.data : undefined
  const { saved } = useUnsaved(`${book.root}/visit/${id}`, visitToChange, { isTyped })
  const { submit } = useSubmit(record)
  const visit = () => record.data!
  const nextPoint = computed(() => record.data?.points[stages[record.data.status]])
  const sending = { loading: '加载中', failed: '网络超时' }

  // Reports a located place. Places that were chosen by hand have no coordinates, and loaded ones were reported before.
  watch(
    () => [record.data, nextPoint.value?.longitude && nextPoint.value.positioningAddress],
    ([loaded, isLocated], [before]) => {
      if (!isLocated || loaded !== before) return
      const place = withFullAddress(pick(nextPoint.value!, [...addressFields, 'longitude', 'latitude']))
      const addressType = `${stages[visit().status]}Province`
      api.collectVisitRealAddress({ ...place, visitId: id, accountId, addressType }).catch(() => {})
    },
  )

  function save(changes?: Partial<FlatVisit>) {
    const points = mapValues(visit().points, point => withFullAddress(point, ' '))
    return api.getVisitEdit({ ...omit(visit(), ['points']), ...flatPoints(points), ...changes })
  }

  /** Asks whether to complete the customer, with the days since the last visit. Returns undefined after a failure. */
  async function askAtEnd() {
    const answer = await loading('加载中', () => api.getVisitInterval(pick(visit(), ['customerId']))).catch(
      error => void toast(messageOf(error, '获取时间间隔时报错')),
    )
    return answer && askToComplete(answer.interval ? `距上次拜访该客户已有${answer.interval}天` : undefined)
  }

  const step = computed(() => record.data && steps[record.data.status])

  function takeStep() {
    const { button, operation, done } = step.value!
    const { status } = visit()
    let opensCustomer: boolean | undefined
    return submit({
      ...sending,
      checks: () => flatStepChecks(visit()),
      async confirm() {
        if (!(await modal({ content: `请确定是否${button}` }))) return false
        if (visit().status !== visitStatuses.started) return true
        opensCustomer = await askAtEnd()
        return opensCustomer !== undefined
      },
      async send() {
        await save()
        await api[operation]({ id })
      },
      done,
      async next() {
        await record.refresh()
        // The step is taken, also if the reload has failed.
        if (visit().status === status) visit().status++
        if (opensCustomer) openCustomer(visit())
      },
    })
  }

  return {
    record,
    step,
    takeStep,

    onSaveClick: () =>
      submit({
        ...sending,
        checks: () => flatBuyWillChecks(visit()),
        send: () => save(),
        done: '编辑成功',
        next: record.refresh,
      }),

    cancelVisit: () =>
      submit({
        ...sending,
        confirm: { content: '请确定是否取消拜访' },
        send: () => api.getVisitCancel({ id }),
        done: '拜访取消成功',
        next() {
          after(400, () => open(`${book.root}/visit/index`))
          return record.refresh()
        },
      }),

    /** Calls the customer and saves the visit. An incomplete purchase intention isn't saved, and stays on the page. */
    callNumber() {
      void call(visit(), dialled(visit().intervieweePhone, visit().nationName))
      const isComplete = !firstWrong(flatBuyWillChecks(visit()))
      return submit({
        send: () => save(isComplete ? {} : { buyWill: unanswered }),
        failed: '网络超时',
        next: () => isComplete && saved(),
      })
    },
  }
}
