import { expect, it } from 'vitest'
import { tenantBook } from '@/api/tenantMarketing/crm'
import { mountPage, testRouter } from '@/testing/page'
import { loseAnswer, person, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import createCustom from './createCustom.vue'

it("offers a colleague's customer until he has opened, though the first answer gets lost", async () => {
  const query = { nameOrPhone: '葛春燕', pageNum: 1, pageSize: 1 }
  const { list } = await person(tenantCast.officer)(tenantBook.getCustomerList, query)
  const [{ id, phone }] = list
  await signInAs(tenantCast.colleague)
  loseAnswer(/customer\/authority/)
  const page = await mountPage(createCustom, { customerCate: '2' })
  const field = page.get('[placeholder=请输入联系电话]')
  await field.setValue(phone)
  await field.trigger('blur')
  await expect.poll(() => page.text()).toContain('已有该个人客户信息')
  await page.tap('确定')
  await expect.poll(() => page.text()).toContain('网络超时')
  await page.tap('确定')
  await expect.poll(() => testRouter.currentRoute.value.query.customId).toBe(String(id))
})
