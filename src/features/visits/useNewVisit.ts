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
import type { Check } from '@/utils/checks'
import { isSame } from '@/utils/form'
import { addressFields } from '@/utils/regions'
import type { VisitMarket } from './market'
import { emptyPlan, sendingPlan } from './plan'
import { isEntered } from './positioning'
import { useNewContact } from './useNewContact'
import { interviewee } from './visitRecord'

/** Returns the plan of a new visit. It takes the chosen customer, and `create` opens the page of the new visit. */
export function useNewVisit(
  { api, book, openVisit }: VisitMarket,
  visitType: number,
  { hasCustomer = true, takesFirstContact = false },
) {
  const { redirect, modal, loading } = usePage()
  const hasNoHotlineOrder = useHotlineCheck(book)
  const { submit } = useSubmit()
  const plan = reactive(emptyPlan(visitType))
  const isChosen = (id?: Id) => isSame(id, plan.customerId)
  /** The customer from whose page the user has come. The draft is about him, so a plan for another customer isn't kept. */
  const fromCustomer = cameFrom()
  useUnsaved(
    `${book.root}/newVisit/${visitType}/${fromCustomer ?? ''}`,
    () => (fromCustomer && plan.customerId && !isChosen(fromCustomer) ? undefined : plan),
    {
      // Without a customer, the phone fills in the address.
      isTyped: (field, { address }) =>
        field !== 'address' || hasCustomer || Boolean(address.actTime) || isEntered(address),
    },
  )

  /** Starts the plan again for another customer, with the same goals. What was typed before a customer was chosen stays. */
  function takeCustomer({ id, name, orgName, customerCate, contactInfos = [], ...customer }: CustomerRecord) {
    const empty = emptyPlan(visitType)
    const { planResult, address } = plan.customerId ? empty : plan
    Object.assign(plan, empty, {
      customerId: id,
      customerName: orgName || name,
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
    selectdCeneCustomer: async customer =>
      hasCustomer &&
      !isChosen(customer.id) &&
      (await hasNoHotlineOrder(customer)) &&
      takeCustomer(await loading('加载中', () => book.api.companyDetail({ id: customer.id }))),
  })
  useNewContact(
    () => plan,
    async id => (await book.api.companyDetail({ id })).contactInfos,
  )

  /**
   * Asks the server whether the user may visit the customer in the planned month. Only once for the same plan: if the
   * answer to creating the visit was lost, a second check would find that visit and refuse.
   */
  const mayBeVisited = doneOnce(async ({ address, customerId }: typeof plan) => {
    if (!hasCustomer) return true
    const question = { targetTime: address.actTime.slice(0, 7), customerId, visitType }
    const answer = await loading('加载中', () => api.checkCustomer(question))
    const { customerFlag, msg: content, visitId, version } = answer
    if (customerFlag) return true
    if (!visitId) return modal({ content }) // only a warning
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
