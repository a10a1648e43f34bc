import { expect, onTestFinished, test, vi } from 'vitest'
import { tenantBook } from '@/api/tenantMarketing/crm'
import MergePopup from '@/features/customerBook/popups/MergePopup.vue'
import { shownToast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantMarket } from '@server/tenantMarketing/customers'
import { leaveNull, loseAnswer, signInAs } from '@server/testing'
import CustomerFields from './CustomerFields.vue'
import customDetail from './customDetail.vue'

const contact = {
  name: '钱卫东',
  phone: '13705744444',
  sex: '男' as const,
  position: '经理',
  decisionType: 2,
  decisionTypeName: '车队长',
}
const company = {
  companyId: 'company-1',
  industriesClass: '1',
  cusProperty: '17',
  orgSale: 4,
  source: 1,
  type: 13,
  provinceName: '浙江省',
  address: '明州路8号',
  contactInfos: [contact],
}

test('a save after a merge without an answer keeps what the merge has brought', async () => {
  await signInAs(tenantCast.officer)
  const { id } = await tenantBook.addCustomer({ ...company, customerCate: 2, name: '主车队' })
  const contactInfos = [contact, { ...contact, name: '何静', phone: '13705744445' }]
  const duplicate = await tenantBook.addCustomer({
    ...company,
    contactInfos,
    customerCate: 2,
    name: '副车队',
  })
  const page = await mountPage(customDetail, { customId: String(id), customerCate: '2' })
  await page.shows('主车队')
  page.getComponent(CustomerFields).props('customer').form.source = 2
  loseAnswer(/mergeUpdate/)
  await page.tap('保存')
  await page.shows('发现重复客户')
  page.getComponent(MergePopup).vm.$emit('decide', { mergeCustomerId: duplicate.id })
  await page.shows('网络超时')
  await page.tap('保存')
  await page.shows('客户信息保存成功')
  const stored = await tenantBook.companyDetail({ id })
  expect([stored.contactInfos!.map(one => one.name), stored.source]).toEqual([['钱卫东', '何静'], 2])
})

test('saving a scene customer leaves him his fleets, which no tab shows here', async () => {
  await signInAs(tenantCast.officer)
  const { id } = await tenantBook.addCustomer({ ...company, customerCate: 1, name: '明州矿业' })
  await tenantBook.addCustomer({ ...company, customerCate: 2, name: '明州车队', sceneCustomerId: id })
  const fleets = async () => (await tenantBook.companyDetail({ id })).carTeams?.map(one => one.name)
  expect(await fleets()).toEqual(['明州车队'])
  const page = await mountPage(customDetail, { customId: String(id) })
  await page.shows('明州矿业')
  await page.tap('保存')
  await expect.poll(() => shownToast.value?.message).toBe('客户信息保存成功')
  expect(await fleets()).toEqual(['明州车队'])
})

test('who has a customer by name may change him and hand him on once his own name is known', async () => {
  await signInAs(tenantCast.officer)
  const { id } = await tenantBook.addCustomer({ ...company, customerCate: 2, name: '海塘车队' })
  leaveNull('accountId')
  const user = useUserStore()
  const { employeeInfo } = user
  user.$patch({ userData: { accountName: '' }, employeeInfo: undefined })
  const page = await mountPage(customDetail, { customId: String(id), customerCate: '2' })
  await page.shows('海塘车队')
  const { form } = page.getComponent(CustomerFields).props('customer')
  expect([form.canModify, page.texts('button').includes('转让')]).toEqual([false, false])
  user.employeeInfo = employeeInfo
  await page.shows('转让')
  await switchApps()
  await expect.poll(() => form.canModify).toBe(true)
})

test('whoever sees a number only in part asks for the risk profile without it', async () => {
  const { id, name } = tenantMarket.customers.only({ name: '葛春燕' })
  await signInAs(tenantCast.colleague)
  await tenantBook.getAuthority({ name, customerCate: 3 })
  const page = await mountPage(customDetail, { customId: String(id), customerCate: '3' })
  await page.shows(name)
  await page.tap('客户初画像')
  await expect
    .poll(() => testRouter.currentRoute.value.query)
    .toMatchObject({ customerCompanyName: name, phoneNum: '' })
})

test('a customer is headed by the name of his type, also where the server tells only its code', async () => {
  vi.stubEnv('KORVEL_PLAIN', '1')
  onTestFinished(() => void vi.unstubAllEnvs())
  const { id } = tenantMarket.customers.only({ name: '温州安途港务有限公司' })
  await signInAs(tenantCast.officer)
  const page = await mountPage(customDetail, { customId: String(id) })
  await expect.poll(() => page.find('.card h1').text()).toBe('温州安途港务有限公司 P类')
})
