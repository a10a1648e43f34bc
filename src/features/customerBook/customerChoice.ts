import { results, type Visited } from './results'
import type { CustomerListItem } from '@/api/customerBook'
import { usePage, usePageQuery } from '@/runtime/usePage'
import type { Market } from './market'

/** Shown where a customer has to be chosen, but the user has none. */
export const needsCustomer = '暂无客户，请先新建客户'

/**
 * Returns a check before a customer is chosen: one with an open hotline order can't be visited, and the user is led to the
 * order instead. The server masks the phone number of such a customer. Not for the pool, where all numbers are masked.
 */
export function useHotlineCheck({ root }: Pick<Market, 'root'>) {
  const { open, modal } = usePage()
  return async ({ phone }: Visited) => {
    if (!phone?.includes('****')) return true
    const confirmed = await modal({
      title: '提示',
      content: '此客户有一条未完成的400工单，请先前往拜访模块完成400工单处理。',
      confirmText: '前往处理',
    })
    if (confirmed) open(`${root}/visit/index`, { search400: 1 })
    return false
  }
}

/**
 * For the list of the user's customers, which another page may have opened to choose one, as the address tells. A tap then
 * hands the customer back, and otherwise opens its page.
 */
export function useCustomerChoice(market: Pick<Market, 'root'>) {
  const { open, back, modal } = usePage()
  const mayVisit = useHotlineCheck(market)
  const wanted = usePageQuery(`${market.root}/client/index`)

  async function handBack({ id, name }: CustomerListItem) {
    if (wanted.changeFale && !(await modal({ content: '是否确认要更改目标客户？' }))) return
    results.activeData.set({ id, name, activeIndex: Number(wanted.urlType) })
    back()
  }

  return {
    /** Returns whether the user chooses a customer for another page. */
    isForPage: () => Boolean(wanted.urlType || wanted.onclikItem),
    /** Returns whether the list also has buttons for visits, new customers and requests. */
    hasOtherButtons: () => !wanted.urlType,
    /** Returns the category that the other page accepts. */
    category: () => (wanted.urlType && wanted.customerCate) || '',

    async choose(customer: CustomerListItem) {
      if (!(await mayVisit(customer))) return
      const { onclikItem, urlType } = wanted
      if (onclikItem === 'addVisit' || onclikItem === 'tomorrowPlan') {
        results.visitData.set(customer)
        back()
      } else if (onclikItem === 'isAddVisit') {
        results.visitData.set(customer)
        open(`${market.root}/visit/comm/details`, { isAdd: true })
      } else if (urlType) {
        await handBack(customer)
      } else {
        const { id, customerCate } = customer
        open(`${market.root}/client/customDetail`, { customId: id, customerCate })
      }
    },
  }
}
