import { results, type Visited } from './results'
import type { CustomerListItem } from '@/api/customerBook'
import { EventBus } from '@/runtime/emitter'
import { usePage, usePageQuery } from '@/runtime/usePage'
import type { Market } from './market'

declare module '@/runtime/emitter' {
  interface AppEvents {
    cacheVisitData: void
  }
}

/** Where a customer has to be chosen, and the user has none yet. */
export const needsCustomer = '暂无客户，请先新建客户'

/**
 * Asks whether a customer has no hotline order to handle first. The server hides the phone while there is one. In the
 * pool all phones are hidden: don't ask there.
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
 * What a tap on one of the user's customers does: its details, unless another page has opened the list to have a
 * customer chosen. What that page wants stands in the address.
 */
export function useCustomerChoice(market: Pick<Market, 'root'>) {
  const { open, back, modal } = usePage()
  const isFree = useHotlineCheck(market)
  const wish = usePageQuery(`${market.root}/client/index`)

  async function handBack({ id, name }: CustomerListItem) {
    results.activeData.set({ id, name, activeIndex: Number(wish.urlType) })
    if (!wish.changeFale || (await modal({ content: '是否确认要更改目标客户？' }))) back()
    else results.activeData.remove()
  }

  return {
    /** Another page waits for a customer. */
    isWanted: () => Boolean(wish.urlType || wish.onclikItem),
    /** It waits for nothing else: no visits and no new customers from here. */
    isOnlyWanted: () => Boolean(wish.urlType),
    /** The category that it can take. */
    category: () => (wish.urlType && wish.customerCate) || '',

    async choose(customer: CustomerListItem) {
      if (!(await isFree(customer))) return
      const { onclikItem, urlType } = wish
      if (onclikItem === 'addVisit' || onclikItem === 'tomorrowPlan') {
        results.visitData.set(customer)
        EventBus.emit('cacheVisitData')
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
