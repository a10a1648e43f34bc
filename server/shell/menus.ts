import { icons } from '@iconify-json/lucide'
import { signedIn } from '@/api/audience'
import { saveMenuOrder } from '@/api/common'
import { getResource, orgCategory } from '@/api/login'
import { allPages } from '@/areas'
import type { Page, Tone } from '@/runtime/pages'
import { collection } from '@server/core/database'
import { categoryNames, type Organisation } from '@server/core/people'
import { Refusal } from '@server/core/refusal'
import { route, serve } from '@server/core/serve'

type Menu = NonNullable<Page['menu']> & { name: string; routeUrl: string }

const menus = (): Menu[] => [
  ...Object.entries(allPages).flatMap(([routeUrl, { title, menu }]) =>
    menu ? { name: title, routeUrl, ...menu } : [],
  ),
  // Its page lies outside the app.
  { name: '配件图册', routeUrl: '', code: 'partsCatalogue', icon: 'book-open', tone: 'amber' },
]

/** The menus that a member chose for the home page, by code and in order. */
export const menuOrders = collection<{ memberId: number; codes: string[] }>('menuOrders')

/** What the organisation does that a page is for. */
function categoryOf(routeUrl: string, { categorys }: Organisation) {
  const isForService = routeUrl.startsWith('/svcdesk/')
  const fitting = categorys.find(one => (one.orgCategoryId === orgCategory.exclusiveService) === isForService)
  const { orgCategoryId } = fitting ?? categorys[0]
  return { orgCategoryId, orgCategoryName: categoryNames[orgCategoryId] }
}

serve(getResource, signedIn, (_, { member, org, address }) => {
  const order = menuOrders.find(one => one.memberId === member.id)?.codes ?? []
  const list = menus().map(({ name, routeUrl, code, icon, tone = 'blue' }) => ({
    name,
    code,
    routeUrl,
    icon: address(`menuIcon/${tone}/${icon}`),
    isShow: !org.hiddenMenus.some(path => routeUrl.startsWith(path)),
    seq: order.indexOf(code),
    ...categoryOf(routeUrl, org),
  }))
  return { list }
})

serve(saveMenuOrder, signedIn, ({ codes }, { member }) => {
  const known = menus().filter(({ code }) => codes.includes(code))
  if (known.length !== new Set(codes).size) throw new Refusal('菜单不存在')
  const order = { memberId: member.id, codes }
  const stored = menuOrders.find(one => one.memberId === member.id)
  if (stored) menuOrders.update(stored.id, order)
  else menuOrders.insert(order)
})

const tones: Record<Tone, { ground: string; icon: string }> = {
  blue: { ground: '#e9f0ff', icon: '#2972ff' },
  green: { ground: '#e6f7ed', icon: '#22a95a' },
  amber: { ground: '#fff4e2', icon: '#d97706' },
  violet: { ground: '#f1ebff', icon: '#7a4de8' },
  red: { ground: '#fdecec', icon: '#e5484d' },
  teal: { ground: '#e3f6f8', icon: '#0f9aa7' },
  grey: { ground: '#f0f1f5', icon: '#76777c' },
}

route('get', 'menuIcon/{tone}/{name}', http => {
  const { tone, name } = http.req.param() as { tone: Tone; name: string }
  const icon = icons.icons[icons.aliases?.[name]?.parent ?? name]
  const colours = tones[tone]
  if (!icon?.body || !colours) throw new Refusal('图标不存在', 404, 404)
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="84" height="84" color="${colours.icon}">
  <rect width="84" height="84" rx="26" fill="${colours.ground}"/>
  <svg x="21" y="21" width="42" height="42" viewBox="0 0 24 24">${icon.body}</svg>
</svg>`
  return http.body(picture, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' })
})
