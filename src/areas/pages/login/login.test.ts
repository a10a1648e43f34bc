import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { storage } from '@/device/storage'
import { mountPage, testRouter } from '@/testing/page'
import { intercept, lastPin, puzzleAnswer } from '@server/testing'
import Login from './login.vue'

it('signs in to the organisation of last time, unless it has closed to the user', async () => {
  const phone = '13800138003'
  storage.set('org_104', { id: 14, name: 'disabled since', valid: true, workStatus: true })
  const page = await mountPage(Login)
  await page.get('input[type=tel]').setValue(phone)
  await page.get('.get-pin').trigger('click')
  await flushPromises()
  page.findComponent({ name: 'slideVerification' }).vm.$emit('success', await puzzleAnswer(phone))
  await expect.poll(() => page.text()).toContain('验证码已发送')

  await page.get('[placeholder=请输入验证码]').setValue(await lastPin(phone))
  await page.get('[role=checkbox]').trigger('click')
  let failures = 0
  intercept(url => {
    if (url.includes('chooseOrg') && !failures++) return Response.json({}, { status: 500 })
  })
  await page.get('form').trigger('submit')
  await expect.poll(() => page.get('[role=status]').text()).toContain('登录失败')
  await page.get('form').trigger('submit') // the same PIN still does
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/index')
  expect(storage.get('org_104').id).toBe(11)
  expect(storage.get('userData').orgId).toBe(11)
  expect(storage.get('menusList')).toBeInstanceOf(Array)
})
