/*
 * Mounts four detail pages, lets their first requests finish, then switches to another app and
 * back. At least one new request must follow, so that the user does not go on reading old data.
 */
import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { allPages } from '@/areas'
import { mountPage, switchApps } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { internationalCast } from '@server/gcustomer/cast'
import { allAnswered, intercept, signInAs } from '@server/testing'

test.each<[string, Actor, Record<string, string>]>([
  ['/marketing/van/topManager/history', cast.headquarters, { id: '1' }],
  ['/marketing/crm/media/set/detail', cast.salesperson, { id: '1', time: '2026-03' }],
  ['/gcustomer/vehicleQuotation/details', internationalCast.representative, { id: '1' }],
  ['/office/myWallet/billDetail', cast.stationManager, { busiSn: '1' }],
])('%s asks for news once its user is back from another app', async (address, actor, query) => {
  await signInAs(actor)
  const { default: view } = (await allPages[address]!.view()) as { default: Component }
  await mountPage(view, query)
  // Without this wait, a late request of the first load could be counted as one made on return.
  await allAnswered()
  let asked = 0
  intercept(() => void asked++)
  await switchApps()
  expect(asked).toBeGreaterThan(0)
})
