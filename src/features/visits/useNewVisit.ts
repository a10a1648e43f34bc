import { pick } from 'es-toolkit'
import { reactive } from 'vue'
import type { CustomerRecord, Id } from '@/api/customerBook'
import type { NewVisit } from '@/api/visits'
import { useHotlineCheck } from '@/features/customerBook/customerChoice'
import { cameFrom, onResults } from '@/features/customerBook/results'
import { doneOnce } from '@/kit/form/doneOnce'
import { useSubmit } from '@/kit/form/useSubmit'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { usePage } from '@/runtime/usePage'
import { keptAfter } from '@/services/keptAfter'
import type { Check } from '@/utils/checks'
import { addressFields } from '@/utils/regions'
import type { VisitMarket } from './market'
import { emptyPlan, sendingPlan } from './plan'
import { isEntered } from './positioning'
import { useNewContact } from './useNewContact'
import { interviewee } from './visitRecord'

/** The visit that a page plans: it takes the picked customer, and makes way for the page of the new visit. */
export function useNewVisit(
  { api, book, openVisit }: VisitMarket,
  visitType: number,
  { hasCustomer = true, takesFirstContact = false },
) {
  const { redirect, modal, loading } = usePage()
  const isFree = useHotlineCheck(book)
  const { submit } = useSubmit()
  const plan = reactive(emptyPlan(visitType))
  /** What the user typed about another customer doesn't come back for this one. */
  const handed = cameFrom()
  const isSame = (id?: Id) => String(id) === String(plan.customerId)
  useUnsaved(
    `${book.root}/newVisit/${visitType}/${handed ?? ''}`,
    () => (handed && plan.customerId && !isSame(handed) ? undefined : plan),
    {
      // For a visit without a customer, the phone fills in the address by itself.
      isTyped: (field, { address }) =>
        field !== 'address' || hasCustomer || Boolean(address.actTime) || isEntered(address),
    },
  )

  /** All begins anew with him, but the goals. What was typed while he was awaited is about him already. */
  function takeCustomer({ id, name, customerCate, contactInfos = [], ...customer }: CustomerRecord) {
    const empty = emptyPlan(visitType)
    const isLate = String(id) === String(plan.awaitedId)
    const { planResult, address } = isLate ? plan : empty
    Object.assign(plan, empty, {
      customerId: id,
      customerName: name,
      customerCate,
      contactInfos,
      owner: customer.canModify,
      ...(takesFirstContact && interviewee(contactInfos[0])),
      goalList: plan.goalList,
      planResult,
      address:
        address.provinceName || address.address ? address : { ...address, ...pick(customer, addressFields) },
    })
  }

  onResults({
    selectdCeneCustomer: async one =>
      hasCustomer &&
      !isSame(one.id) &&
      (await isFree(one)) &&
      loading('加载中', () => book.api.companyDetail({ id: one.id })).then(takeCustomer, error => {
        const answer = keptAfter(error)
        if (plan.customerId) return // what is typed on is about who stands there
        plan.awaitedId = one.id
        return answer
      }),
  })
  useNewContact(
    () => plan,
    async id => (await book.api.companyDetail({ id })).contactInfos,
  )

  /** Asked once about a plan: sent again as it was, it would find its own visit. */
  const mayBeVisited = doneOnce(async ({ address, customerId }: typeof plan) => {
    if (!hasCustomer) return true
    const question = { targetTime: address.actTime.slice(0, 7), customerId, visitType }
    const answer = await loading('加载中', () => api.checkCustomer(question))
    const { customerFlag, msg: content, visitId, version } = answer
    if (customerFlag) return true
    if (!visitId) return modal({ content })
    if (await modal({ title: '添加拜访失败', content, confirmText: '前往拜访' }))
      openVisit(redirect, { id: visitId, version, visitType })
    return false
  })

  const create = (checks: () => Check[], request: () => NewVisit) =>
    submit({
      checks,
      confirm: () => mayBeVisited(plan),
      ...sendingPlan(modal),
      send: () => api.newAddVisit(request()),
      leave: id => openVisit(redirect, { id, version: request().version, visitType }),
    })

  return { plan, create }
}
