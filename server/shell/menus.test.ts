/*
 * Checks the menu list that each member receives, from two sides. The first group adds an invented
 * page to the shared page table and compares the resulting tiles, permissions, order and pictures
 * with what its audiences allow. The second group examines the entries the app really declares:
 * that codes are unique and held by somebody, that the daily work leads, and that icons exist.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { admits, engineers, salesForce, signedIn, stationManagers, stations, withCode } from '@/api/audience'
import { saveMenuOrder } from '@/api/common'
import { getResource } from '@/api/login'
import { allPages } from '@/areas'
import type { Page } from '@/runtime/pages'
import { cast, type Actor } from '@server/core/cast'
import { members } from '@server/core/people'
import { declaredMenus, standingOf } from '@server/core/standing'
import { storeCast } from '@server/digitalMarketing/cast'
import { internationalCast } from '@server/gcustomer/cast'
import { salesCast } from '@server/marketing/cast'
import { tenantCast } from '@server/tenantMarketing/cast'
import { backend, person } from '@server/testing'
import { dailyTiles } from './dailyTiles'

const listOf = async (actor: Actor) => (await person(actor)(getResource, { timestamp: 0, bundleId: '' })).list

describe('a menu list', () => {
  const page: Page = {
    title: '工单',
    view: async () => ({ default: {} }),
    menu: [
      {
        code: 'test:all',
        audience: stations,
        icon: 'home',
        tone: 'teal',
        children: { 'test:delete': stationManagers, 'test:see': signedIn },
      },
      {
        code: 'test:mine',
        audience: engineers,
        icon: 'wrench',
        name: '我的工单',
        query: { type: 'me', tab: 0 },
      },
    ],
    permissions: { 'test:dispatch': stationManagers, 'test:sell': salesForce },
  }
  // The page table is shared, so the page has to be removed after each test, or the checks of the
  // real entries below could meet it. The void keeps the hooks from returning a value.
  beforeEach(() => void (allPages['/test'] = page))
  afterEach(() => void delete allPages['/test'])

  const isTest = (code: string) => code.startsWith('test:')
  const entriesOf = async (actor: Actor) => (await listOf(actor)).filter(({ code }) => isTest(code))
  const all = { name: '工单', code: 'test:all', routeUrl: '/test', isShow: true }

  it.each([
    [
      cast.engineer,
      [
        { ...all, children: [{ code: 'test:see' }] },
        { name: '我的工单', routeUrl: '/test?type=me&tab=0' },
      ],
    ],
    [
      cast.stationManager,
      [
        { ...all, children: [{ code: 'test:delete' }, { code: 'test:see' }] },
        { code: 'test:dispatch', isShow: false },
      ],
    ],
    [cast.salesperson, [{ code: 'test:sell', isShow: false }]],
    [cast.headquarters, []],
  ])('holds what is meant for $name, and the back-end grants the same codes', async (actor, expected) => {
    const entries = await entriesOf(actor)
    // Array lengths count here, so an unexpected tile or child fails the test, while further
    // fields of an entry are ignored.
    expect(entries).toMatchObject(expected)
    const standing = standingOf(members.get(actor.memberId)!)
    for (const code of ['test:all', 'test:delete', 'test:see', 'test:mine', 'test:dispatch', 'test:sell']) {
      // Looks for the code anywhere in the entries, be it a tile, a child or a hidden permission.
      // What the list shows and what the back-end admits must agree in both directions, or a
      // button would lead to a refusal.
      expect(admits(withCode(code), standing)).toBe(JSON.stringify(entries).includes(code))
    }
  })

  it("keeps the order that a member chose among the member's own tiles", async () => {
    await person(cast.engineer)(saveMenuOrder, { codes: ['test:mine'] })
    // Only the second tile was chosen, so it gets position 0, and -1 marks a tile outside the
    // member's choice. The colleague's list below stays untouched.
    expect(await entriesOf(cast.engineer)).toMatchObject([{ seq: -1 }, { seq: 0 }])
    expect(await entriesOf(cast.secondEngineer)).toMatchObject([{ seq: -1 }, { seq: -1 }])
  })

  it('has a picture for a tile, in its tone', async () => {
    const [{ icon }] = await entriesOf(cast.engineer)
    // Cuts the address down to the path after the prefix, which is what the test back-end takes.
    const picture = await backend.request(icon.replace(/.*ApiPrefix/, ''))
    expect(picture.headers.get('Content-Type')).toBe('image/svg+xml')
    // The colour is the teal of the tile's tone. The class [^] also matches line breaks, which the
    // picture contains.
    expect(await picture.text()).toMatch(/#0f9aa7[^]*<path/)
    expect((await backend.request('/menuIcon/teal/no-such-icon')).status).toBe(404)
  })
})

describe("the app's own entries", () => {
  // Collected while the tests are being declared, before any hook runs, so the invented page isn't
  // among them.
  const codes = [
    ...declaredMenus().flatMap(({ code, children = {} }) => [code, ...Object.keys(children)]),
    ...Object.values(allPages).flatMap(({ permissions = {} }) => Object.keys(permissions)),
  ]

  it('declare each code once, and give it to somebody', () => {
    // Keeps the second and later occurrences, so a failure names the repeated codes.
    expect(codes.filter((code, index) => codes.indexOf(code) < index)).toEqual([])
    // Only valid members who are at work count, so a code that just a departed member holds is
    // reported as held by nobody.
    const held = new Set(
      members.all(one => one.valid && one.workStatus).flatMap(one => standingOf(one).codes),
    )
    expect(codes.filter(code => !held.has(code))).toEqual([])
  })

  it("begin with each trade's daily work", async () => {
    // A misspelt daily tile would cause no error elsewhere, as it would simply never match a menu
    // when tiles are ranked.
    expect(dailyTiles.filter(code => !codes.includes(code))).toEqual([])
    const firstOf = async (actor: Actor) => (await listOf(actor))[0].name
    expect(await firstOf(cast.engineer)).toBe('服务工单')
    expect(await firstOf(cast.salesperson)).toBe('客户')
    expect(await firstOf(storeCast.nanjingManager)).toBe('今日线索')
  })

  it.each([salesCast.guangdongSalesperson, internationalCast.otherRegion, tenantCast.colleague])(
    "lead $name to nobody else's record",
    async actor => {
      // An address with an id opens one particular record, which these members must not be
      // offered.
      expect((await listOf(actor)).filter(({ routeUrl = '' }) => routeUrl.includes('?id='))).toEqual([])
    },
  )

  it('name icons that exist', async () => {
    for (const { icon } of declaredMenus()) {
      // The icon is passed as the message, so a failure tells which one is missing.
      expect((await backend.request(`/menuIcon/blue/${icon}`)).status, icon).toBe(200)
    }
  })
})
