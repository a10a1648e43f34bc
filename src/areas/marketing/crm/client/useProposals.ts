/*
 * Proposes values for a new customer's form: the stock of vehicles, the property that follows from
 * it, and the customer's type. A look-up takes its `fill` function before it asks, writes through
 * it when the answer comes, and drops answers about a name that has changed since. Failures
 * collect in one map, which tells the page that loading has failed and lets its retry repeat them.
 */
import { reactive } from 'vue'
import { customerCates } from '@/api/customerBook'
import { queryBeidouElectricityStock } from '@/api/marketing/crm'
import { messageOf, type ServerError } from '@/api/operation'
import { knownTypes } from '@/features/customerBook/typeCheck'
import type { CustomerFormModel } from '@/features/customerBook/useCustomerForm'
import { untouched } from '@/kit/form/untouched'
import { toast } from '@/runtime/feedback'
import { announceLoad } from '@/runtime/loads'
import { usePage } from '@/runtime/usePage'
import { log } from '@/utils/logger'
import { salesMarket, type SalesForm } from '@/features/customerBook/markets/sales'

/** Fills in fields of a new customer from what the servers know about the company or the person. */
export function useProposals({ form, category, companyName, dictionaries }: CustomerFormModel<SalesForm>) {
  const { loading } = usePage()

  /** The failed look-ups, each with the function that repeats it. */
  const failed = reactive(new Map<unknown, () => unknown>())
  // A getter, so that the status is read from the reactive map each time and follows later
  // failures and repeats.
  announceLoad({
    get status() {
      return failed.size ? 'failed' : 'ready'
    },
    // A look-up removes its own entry before it asks and puts it back if it fails again, so the
    // status is 'ready' while the repeats run.
    retry: () => failed.forEach(ask => void ask()),
  })

  // By customer category, the text with which the dictionary entry has to begin. For category 2 a
  // stock of '4' gives 散户 and '5' gives 物流/车队; text that is no number counts as 0.
  const properties: Record<string, () => string> = {
    1: () => '场景',
    2: () => ((Number(form.electricityStock) || 0) < 5 ? '散户' : '物流/车队'),
    3: () => '散户',
  }

  /** Fills in the property when the dictionaries have loaded, unless the form has one. */
  const fillAtFirst = untouched(form)
  function autoSetCustomerProperty(fill = fillAtFirst) {
    // An empty stock would count as 0 and make any fleet a 散户, so a fleet waits until its stock is
    // known.
    const isUnknown = form.customerCate === customerCates.fleet && form.electricityStock === ''
    const start = properties[form.customerCate]?.()
    if (!start || !form.canModify || isUnknown) return
    // Finds nothing while the dictionary has not loaded; the form then stays as it is.
    const entry = dictionaries.value.customerProperty?.find(one => one.dicValueInitial.startsWith(start))
    if (entry) fill({ customerProperty: entry.dicCode, customerPropertyName: entry.dicValueInitial })
  }

  // The function itself is the key in `failed`, so a look-up has at most one entry and a newer
  // failure replaces the older one.
  async function getBaoyouliang(name = companyName.value, fill = untouched(form)) {
    failed.delete(getBaoyouliang)
    if (!name) return toast('新能源保有量查询入参name为空')
    try {
      const stock = await queryBeidouElectricityStock({ companyName: name })
      if (name !== companyName.value) return // about another company
      log(`[getBaoyouliang] 接口返回:${JSON.stringify(stock)}`)
      // A stock of 0 is a real answer and passes; just null, undefined and empty text are told as
      // empty.
      if (stock == null || (stock as unknown) === '') {
        console.warn('[getBaoyouliang] 接口返回空值, res:', stock)
        return toast('新能源保有量查询为空')
      }
      // As text, 0 becomes '0', which differs from the empty value and so lets the property be set
      // next.
      fill({ electricityStock: String(stock) })
      autoSetCustomerProperty(fill)
    } catch (error) {
      console.warn('[getBaoyouliang] 查询新能源保有量失败:', error)
      // Passing undefined makes the repeat take the company name of that moment, while the first
      // attempt's `fill` is kept.
      failed.set(getBaoyouliang, () => getBaoyouliang(undefined, fill))
      if (!(error as ServerError).hasSignedOut) toast('新能源保有量查询失败')
    }
  }

  /** Looks up the customer's type. `quietly` does so without covering the page. */
  async function queryCustomerType2(
    customerName = companyName.value,
    { quietly = false, fill = untouched(form) } = {},
  ) {
    failed.delete(queryCustomerType2)
    const isCompany = category.value?.isCompany
    // A person is looked up by name and phone together, so without a phone there is nothing to ask
    // yet.
    if (!customerName || (!isCompany && !form.phone)) return
    const { phone } = form
    const question = { customerName, ...(!isCompany && { phone }) }
    const classify = () => salesMarket.api.queryClassifyCustomer(question)
    // The catch turns a failure into an undefined answer, which ends the function below.
    const answer = await (quietly ? classify() : loading('加载中', classify)).catch(error => {
      // The repeat does not pass on `quietly`, so it covers the page and tells of a failure, as
      // the user has asked for it.
      failed.set(queryCustomerType2, () => queryCustomerType2(undefined, { fill }))
      if (!quietly) toast(messageOf(error, '网络超时'))
    })
    const isStale = customerName !== companyName.value || phone !== form.phone
    if (!answer || isStale) return
    // An answer outside `knownTypes` gives empty text for both fields.
    const { type = '', typeName = '' } = knownTypes[answer.data!] ?? {}
    fill({ type, typeName })
  }

  return { autoSetCustomerProperty, getBaoyouliang, queryCustomerType2 }
}
