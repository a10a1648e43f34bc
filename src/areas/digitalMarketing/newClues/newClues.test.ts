/*
 * Checks that a manager can assign a new lead even when something about him is late or missing.
 * One test holds back his role, the other the server's initial data for the form.
 */
import { expect, test } from 'vitest'
import AssigneeSheet from '@/areas/digitalMarketing/components/AssigneeSheet.vue'
import PlaceSheet from '@/areas/digitalMarketing/components/PlaceSheet.vue'
import { signInWithoutRole } from '@/areas/digitalMarketing/components/testing'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import NewLead from './index.vue'

test('a manager whose role comes late can still assign a new lead', async () => {
  const roleComes = await signInWithoutRole(cast.provinceManager)
  const page = await mountPage(NewLead)
  expect(page.text()).not.toContain('分配人员')
  await roleComes()
  await page.shows('分配人员')
})

test("a manager assigns a new lead where the server doesn't tell his own store", async () => {
  await signInAs(cast.provinceManager)
  // The initial data comes back as a success with nothing in it. Returning `undefined` lets other
  // requests through to the test server.
  intercept(url => (url.includes('add-clue-init') ? Response.json({ code: 200 }) : undefined))
  const page = await mountPage(NewLead)
  await page.shows('客户姓名')
  const [name, phone] = page.findAll('input')
  await name.setValue('钱师傅')
  await phone.setValue('13900000088')
  await page.row('客户来源').trigger('click')
  await page.choice('自然到店').trigger('click')
  const hangzhou = { registrationProvince: '33', registrationCity: '3301' }
  // The sheets are not clicked through; their events are emitted directly with the place and the
  // assignee that a choice would deliver.
  page.findComponent(PlaceSheet).vm.$emit('choose', hangzhou, { id: '1', name: '杭州交付中心' })
  const { memberId: accountId, name: assignee } = cast.salesperson
  page.findComponent(AssigneeSheet).vm.$emit('checklist', { accountId, name: assignee, phone: '' })
  await page.tap('提交')
  await page.shows('新增成功')
  expect(page.text()).not.toContain('已转推')
})
