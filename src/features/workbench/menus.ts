import dayjs from 'dayjs'
import { orgCategory, type MenuItem, type UserRecord } from '@/api/login'
import { queryAccessories } from '@/api/serviceStation/workbench'
import { openInSystem } from '@/device/webView'
import { link } from '@/runtime/pages'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'
import { console_tag } from '@/utils/logger'
import { launchMiniProgram } from '@/utils/miniPrograms'

/** The number of menus on the home page until the user has chosen some. */
const defaultCount = 15

/** Returns the menus on the home page, in order, and the others, which it keeps behind "更多". */
export function filteredMenus(menus: readonly MenuItem[]) {
  const shown = menus.filter(({ isShow }) => isShow)
  const chosen = shown.filter(({ seq }) => seq >= 0).toSorted((a, b) => a.seq - b.seq)
  const home = chosen.length ? chosen : shown.length > defaultCount ? shown.slice(0, defaultCount - 1) : shown
  return { home, others: shown.filter(menu => !home.includes(menu)) }
}

/** Returns whether the organisation runs a service station, or is the maker itself. */
export const isStation = (user?: UserRecord) =>
  user?.categorys.some(
    ({ orgCategoryId, orgExtType }) =>
      orgCategoryId === orgCategory.station || orgExtType === 'KORVEL_FACTORY',
  )

/** Independent stations sell nothing to end customers, unless they are the maker's in all but name. */
const notForIndependent = ['终端销售', '发运与签收单']

/** Returns the user's menus in their present organisation: those on the home page, and the others. */
export function offeredMenus({ menusList, userData, settings }: ReturnType<typeof useUserStore>) {
  const isIndependent = userData?.orgExtType === 'SOCIAL' && isStation(userData) && !settings?.fictitionFlag
  return filteredMenus(menusList.filter(({ name }) => !isIndependent || !notForIndependent.includes(name)))
}

/** Key customers are reviewed from five days before the end of a month to the 8th of the next one. */
export function isShowKeyCustomerBadges(day = dayjs()) {
  return day.date() <= 8 || day.date() >= day.daysInMonth() - 5
}

/** Opens what a menu leads to. */
export function useMenuTap() {
  const { open } = usePage()
  return async function handleMenusTo(menu: MenuItem) {
    console_tag(`handleMenusTo e:${JSON.stringify(menu)}`)
    const { name, routeUrl } = menu
    if (name === '配件图册') {
      const address = await queryAccessories({ sourceType: 2 }).catch(() => '')
      return address ? openInSystem(address) : undefined
    }
    if (routeUrl.includes('digitalMarketing')) useUserStore().SET_DIGITAL_ROUTER(routeUrl)
    if (!launchMiniProgram({ path: routeUrl })) open(link(routeUrl))
  }
}
