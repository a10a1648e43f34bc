/*
 * Builds the menu list of a member and draws the icons it points to. The member's grants supply
 * the menus, which are ranked, given an address and a category, and followed by hidden entries for
 * bare permissions. A stored order per member only sets each tile's position number and doesn't
 * reorder the list. Each icon address carries tone and name, from which the picture route draws
 * the tile.
 */
import { icons } from '@iconify-json/lucide'
import { mapValues, sortBy } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import { saveMenuOrder } from '@/api/common'
import { getResource, orgCategory } from '@/api/login'
import type { Menu, Tone } from '@/runtime/pages'
import { selling } from '@server/core/cast'
import { collection, type Stored } from '@server/core/database'
import { categoryNames, type Member, type Organisation } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { route, serve } from '@server/core/serve'
import { grantsOf } from '@server/core/standing'
import { dailyTiles } from './dailyTiles'

/** The parts catalogue lies outside the app, so no page table declares its tile. */
const partsCatalogue = {
  name: '配件图册',
  routeUrl: '',
  code: 'partsCatalogue',
  icon: 'book-open',
  tone: 'amber',
  children: [],
}

/**
 * The query { type: 'me', tab: 0 } gives ?type=me&tab=0, so a zero is kept. Without a query no
 * question mark is added.
 */
function routeOf(address: string, query: Menu['query'] = {}) {
  const search = String(new URLSearchParams(mapValues(query, String)))
  return search ? `${address}?${search}` : address
}

/**
 * Infinity puts unlisted codes last, where the -1 of indexOf would put them first.
 */
const rankOf = ({ code }: { code: string }) =>
  dailyTiles.includes(code) ? dailyTiles.indexOf(code) : Infinity

/** Pages of earlier versions have grey tiles. */
const isEarlier = ({ tone }: { tone?: Tone }) => tone === 'grey'

/**
 * Among tiles of equal rank, grey ones come last. The parts catalogue is added after sorting, so
 * it ends the list.
 */
const tilesOf = (member: Stored<Member>) => [
  ...sortBy(grantsOf(member).menus, [rankOf, isEarlier]).map(menu => ({
    ...menu,
    routeUrl: routeOf(menu.address, menu.query),
  })),
  partsCatalogue,
]

/** The menus that a member chose for the home page, by code and in order. */
const menuOrders = collection<{ memberId: number; codes: string[] }>('menuOrders')

/**
 * The category of each area's pages. Those of other areas stand under the organisation's first category that isn't the
 * hotline's.
 */
const areaCategories: Record<string, number> = {
  svcdesk: orgCategory.exclusiveService,
  marketing: selling,
  digitalMarketing: selling,
  futureMade: selling,
}

/** The category under which the menu list shows a page. */
function categoryOf(routeUrl: string, { categorys }: Organisation) {
  // For /marketing/x the second part of the split, marketing, picks the category. An empty address
  // has no such part and takes the first category other than the hotline's. The organisation must
  // have at least one category.
  const { orgCategoryId } =
    categorys.find(one => one.orgCategoryId === areaCategories[routeUrl.split('/')[1]]) ??
    categorys.find(one => one.orgCategoryId !== orgCategory.exclusiveService) ??
    categorys[0]
  return { orgCategoryId, orgCategoryName: categoryNames[orgCategoryId] }
}

serve(getResource, signedIn, (_, { member, org, address }) => {
  const order = menuOrders.find(one => one.memberId === member.id)?.codes ?? []
  const tiles = tilesOf(member).map(({ name, routeUrl, code, icon, tone = 'blue', children }) => ({
    name,
    code,
    routeUrl,
    icon: address(`menuIcon/${tone}/${icon}`),
    isShow: true,
    seq: order.indexOf(code),
    children: children.map(code => ({ code })),
    ...categoryOf(routeUrl, org),
  }))
  // Hidden entries tell the app which permissions the member holds without showing a tile.
  const noTile = { name: '', routeUrl: '', icon: '', isShow: false, seq: -1, ...categoryOf('', org) }
  return { list: [...tiles, ...grantsOf(member).permissions.map(code => ({ code, ...noTile }))] }
})

serve(saveMenuOrder, signedIn, ({ codes }, { member }) => {
  // An existing record is passed on, so a member keeps one order, which the new codes replace as a
  // whole.
  const stored = menuOrders.find(one => one.memberId === member.id)
  menuOrders.upsert(stored, { memberId: member.id, codes })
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
  // Some icon names are aliases without a drawing of their own, so the parent's name is tried
  // first.
  const icon = icons.icons[icons.aliases?.[name]?.parent ?? name]
  const colours = tones[tone]
  refuseUnless(icon?.body && colours, '图标不存在', 404)
  // The colour on the outer element reaches the icon's strokes through currentColor. The icon is
  // 42 wide with 21 on each side, which centres it in 84.
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="84" height="84" color="${colours.icon}">
  <rect width="84" height="84" rx="26" fill="${colours.ground}"/>
  <svg x="21" y="21" width="42" height="42" viewBox="0 0 24 24">${icon.body}</svg>
</svg>`
  // Clients may keep a picture for 30 days, so a changed colour can take that long to appear.
  return http.body(picture, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=2592000' })
})
