/*
 * Opens the region picker on two pages and confirms it untouched, which must leave the row's text
 * as it was. One page gets its region in the query; the other gets an empty query.
 */
import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { allPages } from '@/areas'
import { simulate } from '@/device/platform'
import type { Address } from '@/runtime/pages'
import { mountPage } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { signInAs } from '@server/testing'

const district = { province: '33', provinceName: '浙江省', city: '3302', cityName: '宁波市' }

test.each<[Address, label: string, Actor, query: object]>([
  [
    '/serviceStation/visitPlan/address',
    '所在地区',
    cast.serviceAdvisor,
    { ...district, district: '330206', districtName: '北仑区', address: '明州路55号' },
  ],
  ['/marketing/crm/tomorrowPlan/index', '目的地', cast.salesperson, {}],
])('a look at the region of %s leaves it as it is', async (address, label, actor, query) => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(actor)
  const { view } = allPages[address]!
  const page = await mountPage(((await view()) as { default: Component }).default, query as {})
  const row = () => page.row(label)
  // The region may arrive only after mounting. Without this wait, the text taken for comparison
  // could be that of a row still empty.
  await expect.poll(() => row().text()).toContain('浙江省')
  const before = row().text()
  await row().trigger('click')
  // The picker must be open before its button is tapped.
  await page.shows('请选择省市区')
  await page.tap('确定')
  expect(row().text()).toBe(before)
})
