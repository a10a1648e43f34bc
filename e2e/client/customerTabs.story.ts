/*
 * Walks through the tabs of a fleet's detail page, and through the map on which a place is chosen.
 * `openFleet` finds a suitable customer through the backend and opens its page, and the tests on
 * addresses and requirements start from the id it returns. What the page reports is then compared
 * with what the backend holds, so each of those reads waits for a toast or a decision first. The
 * map test needs no customer and finds its result in the phone's storage.
 */
import { cast, expect, spare, test, type Backend, type Phone } from '@e2e/support'
import { salesBook } from '@/api/marketing/crm'
import type { Actor } from '@server/core/cast'

/** Opens the user's oldest fleet without a planned purchase. */
async function openFleet(phone: Phone, backend: Backend, user: Actor) {
  const { list } = await backend.as(user)(salesBook.getCustomerList, {
    customerCate: 2,
    pageNum: 1,
    pageSize: 50,
  })
  // `findLast` takes the last match among the first 50 fleets, which is the oldest as long as the
  // list runs from new to old. If no fleet lacks a planned purchase, the destructuring throws
  // before anybody signs in.
  const { id, name } = list.findLast(fleet => !fleet.predictBuyTime)!
  await phone.signIn(user, '/marketing/crm/client/customDetail', { customId: id, customerCate: 2 })
  await expect(phone.page.getByRole('heading', { name })).toBeVisible()
  return { id, name }
}

test('a place where a customer can be found is chosen on the map, and waits for its approval', async ({
  phone,
  page,
  backend,
}) => {
  await phone.simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  const { id, name } = await openFleet(phone, backend, cast.salesperson)
  await phone.tab('客户地址').click()
  await phone.tap('新增客户常驻地')
  // Submitting with no place chosen has to be refused before anything else is filled in.
  await phone.tap('提交')
  await phone.expectToast('请在地址列表或者地图中选择位置')

  await page.getByPlaceholder('请输入常驻地说明').fill('夜间停车场')
  const placeOfTabs = async () => (await page.getByRole('tablist').boundingBox())!.y
  // A click scrolls its target into view by itself. Doing that before the measurement leaves the
  // change of tab as the one thing that could move the row of tabs.
  await phone.tab('备注').scrollIntoViewIfNeeded()
  const place = await placeOfTabs()
  await phone.tab('备注').click()
  await expect(page.getByPlaceholder('请输入备注信息')).toBeVisible()
  expect(await placeOfTabs()).toBe(place)
  await page.getByPlaceholder('请输入备注信息').fill('周三下午可以拜访')
  await phone.tab('客户地址').click()
  // The text typed before the change of tab must still be there, although nothing has been saved
  // yet.
  await expect(page.getByPlaceholder('请输入常驻地说明')).toHaveValue('夜间停车场')

  await phone.tap('地图选点')
  await page.getByPlaceholder('请输入地点关键词').fill('西湖')
  await phone.tap('搜索')
  await page.getByRole('option', { name: '西湖物流园' }).click()
  await phone.tap('确定')
  await phone.addPhoto()
  await phone.tap('提交')
  await phone.expectToast('提交成功')
  await expect(page.getByText('审批中', { exact: true })).toBeVisible()
  // While the address waits for its approval, none of the four actions may be offered.
  for (const action of ['提交', '删除', '编辑', '移除']) await expect(phone.button(action)).toHaveCount(0)

  await backend.decide(name)
  const { data } = await backend.as(cast.salesperson)(salesBook.qryAddressByCustomerid, { customerId: id })
  // An array in `toMatchObject` must have the same length, so this also proves that exactly one
  // address was stored.
  expect(data).toMatchObject([{ areaName: '西湖区', remark: '夜间停车场', auditStatus: 5 }])
})

test('a push of the map drops the chosen place, and offers what lies around its middle', async ({
  phone,
  page,
}) => {
  await phone.simulate({ position: { longitude: 118.78, latitude: 32.05 } })
  await phone.signIn(cast.provinceManager)
  // The query carries the text 'null' instead of numbers. The first place offered must then come
  // from the simulated position, which lies in Nanjing.
  await phone.open('/marketing/crm/client/locationMap', { longitude: 'null', latitude: 'null' })
  const places = page.getByRole('option')
  await expect(places.first()).toContainText('江苏省南京市')
  await places.nth(1).click()
  await expect(places.nth(1)).toHaveAttribute('aria-selected', 'true')

  const map = (await page.locator('.map-view').boundingBox())!
  // Drags the map 100 pixels to the right and 60 down. The five steps send moves in between, as a
  // finger would, instead of a single jump.
  await page.mouse.move(map.x + 60, map.y + 60)
  await page.mouse.down()
  await page.mouse.move(map.x + 160, map.y + 120, { steps: 5 })
  await page.mouse.up()
  await expect(page.getByRole('option', { selected: true })).toHaveCount(0)

  await page.getByPlaceholder('请输入地点关键词').fill('西湖')
  await page.getByRole('button', { name: '搜索' }).click()
  await places.filter({ hasText: '西湖物流园' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/pages\/index/)
  // The chosen place is handed on through the phone's storage, so it is read there after the map
  // has closed.
  const chosen = await phone.stored('mapLocationData')
  expect(chosen).toMatchObject({ provinceName: '浙江省', city: '3301', areaName: '西湖区' })
})

test('a requirement needs trucks, and a reason before it is closed', async ({ phone, page, backend }) => {
  spare('restart', 'the page begins with its first tab again')
  spare('once', 'the user would have to try two things again')
  const { id } = await openFleet(phone, backend, cast.provinceManager)
  // Asks the backend on each call, so the same function shows the requirement as it is after the
  // latest save.
  const requirement = async () =>
    (await backend.as(cast.provinceManager)(salesBook.companyDetail, { id })).intentionResps![0]
  const count = page.getByPlaceholder('请输入购车数量')
  const save = () => phone.tap('保存')
  await phone.tab('用户需求').click()
  await phone.tap('新增需求')
  await phone.pick('预计购车时间')
  await phone.pick('意向购车')
  // Zero is the border case: it is refused, while 3 is accepted below.
  await count.fill('0')
  await save()
  await phone.expectToast('用户需求1的意向购车数量应大于0')
  await count.fill('3')
  await save()
  await phone.expectToast('客户信息保存成功')
  expect(await requirement()).toMatchObject({ demandFlag: 1 })

  await phone.tap('关闭意向')
  await phone.tap('确定')
  await phone.expectToast('关闭失败，请选择关闭原因')
  // The refused attempt has to be started again from its button, this time with a reason chosen
  // before the confirmation.
  await phone.tap('关闭意向')
  await phone.row('关闭原因').click()
  await phone.dialog().getByRole('option', { name: '预算不足' }).click()
  await phone.tap('确定')
  // The requirement is read after this save, when `demandFlag` must have gone from 1 to 0 and the
  // reason must be stored with it.
  await save()
  await phone.expectToast('客户信息保存成功')
  expect(await requirement()).toMatchObject({ demandFlag: 0, demandCloseReason: '预算不足' })
})
