/*
 * Mounts the list, detail and edit pages against a test server and drives them as a signed-in
 * station manager. Signing in comes first in each test, since the pages and direct API calls ask
 * that server for data. Faults such as a null field or a lost answer are set up just before the
 * step that meets them. Expectations poll or wait for text, because the pages answer
 * asynchronously.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { getIntentionList } from '@/api/serviceStation/intention'
import MaterialAddPopup from '@/areas/serviceStation/components/MaterialAddPopup.vue'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intentions } from '@server/serviceStation/intentions'
import { demoIntentionId } from '@server/serviceStation/terminalSales/cast'
import { intercept, leaveNull, loseAnswer, signInAs } from '@server/testing'
import detail from './detail.vue'
import edit from './edit.vue'
import index from './index.vue'

test('the list is loaded again after a sale, also when a call came as its page opened', async () => {
  await signInAs(cast.stationManager)
  let loads = 0
  // The `void` drops the sum, so the callback counts the list requests without returning a
  // response of its own.
  intercept(url => void (loads += Number(url.includes('getIntentionList'))))
  const page = await mountPage(index)
  await page.tap('转销售单')
  await switchApps()
  let before = 0
  // The count is read while the user is away, so `before + 1` stands for exactly one load caused
  // by coming back.
  await lookElsewhere(() => (before = loads))
  await expect.poll(() => loads).toBe(before + 1)
})

test("a look at the fleets leaves the chosen fleet's trucks, and a fleet chosen by mistake goes with them", async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(edit)
  async function choose(label: string) {
    await page.row(label).trigger('click')
    await flushPromises()
    await page.get(`[role=listbox][aria-label=选择${label}] [role=option]`).trigger('click')
  }
  await choose('车队')
  await choose('车辆')
  await page.tap('确认')
  const trucks = page.row('车辆').text()
  // Proves that a truck was really chosen. Otherwise the comparison below could succeed with two
  // empty rows.
  expect(trucks).toMatch(/[A-Z0-9]{17}/)
  // `choose` clicks the first option, so this picks the same fleet again, which must not clear the
  // trucks.
  await choose('车队')
  expect(page.row('车辆').text()).toBe(trucks)
  await page.row('车队').get('[aria-label=清除]').trigger('click')
  expect([page.row('车队').text(), page.row('车辆').text()]).toEqual(['车队请选择车队', '车辆请选择车辆'])
})

test('whoever reads an order of parts can call its customer, as in the list', async () => {
  await signInAs(cast.stationManager)
  const [{ id, userPhone }] = (await getIntentionList({ status: '', orderNo: '', pageNum: 1, pageSize: 1 }))
    .list
  const page = await mountPage(detail, { id: String(id) })
  await page.shows(`客户电话${userPhone} 联系他`)
})

test('an order without an address shows what is wanted', async () => {
  await signInAs(cast.stationManager)
  const { list } = await getIntentionList({ status: '', orderNo: '', pageNum: 1, pageSize: 1 })
  // Set after the list was read and before the page is mounted, so the detail page is what meets
  // the null address.
  leaveNull('receiverAddressVO')
  const page = await mountPage(detail, { id: String(list[0].id) })
  await page.shows(list[0].userName)
})

test('a wish that has its parts names what it still needs', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(edit)
  await page.get('[placeholder=请输入客户姓名]').setValue('钱卫东')
  expect(page.text()).not.toContain('才能提交')
  const part = { materialNo: 'F1', materialName: '机油滤清器', quantity: 1 }
  page.findComponent(MaterialAddPopup).vm.$emit('add', part as never)
  // The name is missing from this sentence because it was filled in above. The hint itself appears
  // only once there is a part.
  await page.shows('填写客户电话、是否自提、收货地址后，才能提交')
})

test('parts that are paid for are sent, also after a lost answer, and are received when their customer says so', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(index)
  const { orderNo } = intentions.get(demoIntentionId('toShip'))!
  // A function, because each poll has to read the card anew.
  const card = () => page.card(orderNo).text()
  async function act(text: string) {
    const buttons = page.card(orderNo).findAll('button')
    await buttons.find(one => one.text() === text)!.trigger('click')
    await flushPromises()
  }
  await page.shows(orderNo)
  // The first round loses its answer and reports a failure. The second sends the same order again
  // and has to succeed, whatever the server did the first time.
  loseAnswer(/intentionDelivery/)
  for (const outcome of ['发货失败', '发货成功']) {
    await act('发货')
    await page.choice('顺丰速递').trigger('click')
    await page.tap('确认')
    await page.shows(outcome)
  }
  await expect.poll(card).toContain('待签收')
  await act('确认收货')
  await page.tap('确定')
  await expect.poll(card).toContain('已完成')
})
