import dayjs from 'dayjs'
import { describe, expect, it } from 'vitest'
import type { MenuItem, UserRecord } from '@/api/login'
import { useUserStore } from '@/store/modules/user'
import { filteredMenus, isShowKeyCustomerBadges, offeredMenus } from './menus'

const menu = (seq: number, name = String(seq), isShow = true) => ({ name, seq, isShow }) as MenuItem
const names = (menus: MenuItem[]) => menus.map(({ name }) => name).join(' ')

describe('the home page', () => {
  it('has the chosen menus in their order, and keeps the others apart', () => {
    const { home, others } = filteredMenus([
      menu(3),
      menu(1),
      menu(-1),
      menu(0, 'hidden', false),
      menu(3, 'b'),
    ])
    expect([names(home), names(others)]).toEqual(['1 3 b', '-1'])
  })

  it.each([
    [15, 15, 0],
    [16, 14, 2],
  ])('of %i menus that nobody has chosen from shows %i', (count, shown, left) => {
    const { home, others } = filteredMenus(Array.from({ length: count }, () => menu(-1)))
    expect([home.length, others.length]).toEqual([shown, left])
  })

  it.each([
    ['SOCIAL', undefined, '客户'],
    ['SOCIAL', { fictitionFlag: true, organizationId: 13 }, '终端销售 发运与签收单 客户'],
    ['FRANCHISEE', undefined, '终端销售 发运与签收单 客户'],
  ] as const)('offers a %s station with the settings %o: %s', (orgExtType, settings, offered) => {
    const user = useUserStore()
    user.menusList = ['终端销售', '发运与签收单', '客户'].map(name => menu(-1, name))
    user.userData = { orgExtType, categorys: [{ orgCategoryId: 1, orgExtType }] } as UserRecord
    user.settings = settings
    expect(names(offeredMenus(user).home)).toBe(offered)
  })
})

it.each([
  ['2026-03-08', true],
  ['2026-03-09', false],
  ['2026-03-25', false],
  ['2026-03-26', true],
  ['2026-02-22', false],
  ['2026-02-23', true],
])('key customers are marked on %s: %s', (day, marked) => {
  expect(isShowKeyCustomerBadges(dayjs(day))).toBe(marked)
})
