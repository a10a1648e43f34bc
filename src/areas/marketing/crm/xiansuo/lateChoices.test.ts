/*
 * Checks that a sheet opened before its options have arrived shows them as soon as they do,
 * without being opened again. One test runs for the reasons for closing and for the customer
 * categories: it holds back the matching request, opens the sheet while it says it is loading, and
 * then lets the answer through.
 */
import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { clueNewList } from '@/api/marketing/regionalLeadPool'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { http, intercept, signInAs } from '@server/testing'
import close from './close.vue'
import details from './details.vue'

test.each<[string, string, Component, RegExp, string]>([
  ['reasons', '[role=button]', close, /closeReasonOptions/, '无购车意向'],
  ['categories', 'button', details, /ictTypeList/, '车队客户'],
])('%s that come late stand in the sheet that is open', async (_, control, view, address, choice) => {
  await signInAs(cast.salesperson)
  const [{ clueNum }] = (await clueNewList({ clueStatus: 20, pageNum: 1, pageSize: 1 })).list
  // Does nothing until the request has come; the interceptor then puts a function here that makes
  // the held call and passes its result on.
  let answer = () => {}
  intercept((url, call) => {
    if (address.test(url)) return new Promise(resolve => (answer = () => resolve(http(url, call))))
  })
  const page = await mountPage(view, { clueNum })
  const opener = () => page.findAll(control).find(one => /关闭原因|转客户/.test(one.text()))
  await expect.poll(opener).toBeTruthy()
  await opener()!.trigger('click')
  expect(page.get('[role=dialog]').text()).toContain('加载')
  answer()
  await expect.poll(() => page.get('[role=dialog]').text()).toContain(choice)
})
