/*
 * Opens three scanning pages with the camera refused and taps the scan button, which must point
 * the user to the system settings instead of doing nothing.
 */
import { test } from 'vitest'
import type { Component } from 'vue'
import { allPages } from '@/areas'
import { simulate } from '@/device/platform'
import { mountPage } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { signInAs } from '@server/testing'

test.each<[address: string, label: string, Actor]>([
  ['outScanCode/index', '请扫描出门车辆铭牌上二维码备份', cast.factoryClerk],
  ['scanKeyParts/index', '扫描车架号', cast.factoryClerk],
  ['scanVerification/index', '商品扫码核销', cast.serviceAdvisor],
])('whoever has refused the camera hears at %s where to allow it', async (address, label, actor) => {
  simulate({ camera: 'refused' })
  await signInAs(actor)
  const { view } = allPages[`/marketing/marketingCompany/${address}`]!
  const page = await mountPage(((await view()) as { default: Component }).default)
  // The label stands unquoted in the selector, so a label with a space in it would break the
  // match.
  await page.get(`[aria-label=${label}]`).trigger('click')
  await page.shows('请到系统设置中开启')
})
