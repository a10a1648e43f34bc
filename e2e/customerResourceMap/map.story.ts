/*
 * Follows the customer map from the choice of an area down to a single customer, as an
 * administrator and as a province's manager. The number on the map, the title of the list and the
 * result of a search must agree with each other, so values read from one step are used to find the
 * next.
 */
import { cast, expect, test } from '@e2e/support'
import { salesCast } from '@server/marketing/cast'

const map = '/marketing/crm/customerResourceMap/index'

test('the administrator begins with a branch; its markers come even without outlines', async ({
  phone,
  backend,
}) => {
  // The rule has to stand before the branch is chosen, because that is when the outlines are
  // reported as failed.
  await backend.rule({ path: 'getBoundaries', status: 500 })
  await phone.signIn(salesCast.administrator, map)
  await phone.tap('所有省')
  await phone.expectToast('请选择分公司')
  await phone.tap('所有分公司')
  await phone.text('华东分公司').click()
  await phone.expectToast('获取边界失败')
  // Being attached is enough here: the marker must exist, wherever on the map it lies.
  await expect(phone.page.locator('.map-mark').first()).toBeAttached()
})

test("a province's manager goes from a count to a customer's card, and a search narrows both", async ({
  phone,
}) => {
  await phone.signIn(cast.provinceManager, map)
  await expect(phone.button('浙江省')).toBeDisabled()
  await phone.tap('所有市区')
  await phone.text('杭州市').click()
  await phone.tab('客户').click()
  const count = phone.button(/客户总数/)
  // `parseInt` stops at the first character that is no digit, so a text such as '12 客户总数' gives
  // 12, and the dialog must then be titled '客户数：12'.
  const total = parseInt(await count.innerText())
  await count.click()
  const name = phone.page
    .getByRole('dialog', { name: `客户数：${total}` })
    .getByRole('article')
    .first()
    .getByRole('button')
  // The name is read before the click, since it is needed for the card and again for the search.
  const customer = await name.innerText()
  await name.click()
  await expect(phone.page.getByRole('dialog', { name: '客户信息' })).toContainText(customer)

  await phone.tap('搜索客户')
  await phone.fill({ 客户名称: customer })
  await phone.tap('确认')
  await expect(phone.page.getByRole('dialog', { name: '客户数：1' })).toBeVisible()
  // Going back closes the list of the one match, and the count on the map must have shrunk to 1
  // too.
  await phone.pressBack()
  await expect(count).toHaveText(/^1\s*客户总数/)
})

test('the sheet of tools shows all three', async ({ phone }) => {
  await phone.signIn(cast.provinceManager, map)
  await phone.tap('辅助功能')
  // A ratio of 1 asks for the whole button in view, so a sheet that cuts off its last tool fails.
  for (const tool of ['场景运营经济测算', '提奖计算器', '百问百答'])
    await expect(phone.button(`${tool} 查看详情`)).toBeInViewport({ ratio: 1 })
})
