/*
 * Takes leads through the follow-up form, from the first call to a bound order or a failure that
 * is revived. Most tests begin with `follow`, which finds a lead at the wanted stage and opens its
 * form, and end with `save`. The returned `held` then reads the lead from the backend, where its
 * `followStatus` shows whether the step counted. Where a request has to fail, its rule is set
 * before the form opens.
 */
import { getLabelDetail, getMyClueDetail, getUnbindOrderList } from '@/api/digitalMarketing/leads'
import { getRevisit } from '@/api/digitalMarketing/revisits'
import { cast, expect, photo, spare, test, type Backend, type Phone } from '@e2e/support'
import { leadAt, wholeList } from './leads'

const followUp = '/digitalMarketing/clue/myClues/addFollowUp/index'
/**
 * The key is the label of the field, so this can be filled in alone or spread among other fields.
 */
const remark = { 跟进备注: '约好再联系' }

/** Opens the follow-up of one of 陈立's leads. */
async function follow(phone: Phone, backend: Backend, stage: number) {
  // `chen` asks the backend as the salesperson whoever is signed in on the phone, so `held` still
  // works after a change of user. It reads the lead again on each call.
  const chen = backend.as(cast.salesperson)
  const lead = await leadAt(chen, stage)
  await phone.signIn(cast.salesperson, followUp, { id: lead.id })
  return { ...lead, chen, held: () => chen(getMyClueDetail, { id: lead.id }) }
}
async function save(phone: Phone) {
  await phone.tap('提交')
  await phone.expectToast('保存成功')
}

test('a first call that is not answered ends with a text message', async ({ phone, backend }) => {
  spare('once', 'an invitation that fails to load stays away')
  const chen = backend.as(cast.salesperson)
  const { id, name, phone: number } = await leadAt(chen, 10)
  await phone.signIn(cast.salesperson)
  await phone.tap('不再提醒')
  await phone.card(number).click()
  await phone.tap('新增跟进')
  await phone.tick('首呼电话是否接通', '未接通')
  await expect(phone.row('意向等级')).toContainText('待定')
  // An unanswered call leads to no further step, so the form offers none and is submitted as it
  // is.
  await expect(phone.button('下一步')).toHaveCount(0)
  await phone.tap('发送短信')
  await phone.answer(name, '发送')
  await phone.expectToast('发送成功')
  // The message alone is not enough: without a remark the form is refused.
  await phone.tap('提交')
  await phone.expectToast('请输入您需要备注的内容')
  await phone.fill(remark)
  await save(phone)

  await phone.expectPage('/digitalMarketing/clue/myClues/detail')
  await expect(phone.text('跟进记录: 约好再联系')).toBeVisible()
  await phone.tap('返回')
  // The pattern allows space between the label and the count that follows it.
  await expect(phone.tab(/首呼待办\s*11/)).toBeVisible()
  await expect(phone.card(number)).toHaveCount(0)
  // The lead moves from stage 10 to 20, which is also why its card has left the tab of first
  // calls.
  expect((await chen(getMyClueDetail, { id })).followStatus).toBe(20)
  expect(await (await backend.open('outbox.json')).json()).toMatchObject([{ to: number }])
})

test('a skipped step is recorded, and the product step keeps its models', async ({ phone, backend }) => {
  const { held } = await follow(phone, backend, 30)
  await phone.addPhoto('添加照片', photo)
  await phone.fill(remark)
  await phone.tap('下一步')
  // The step at stage 30 is still incomplete, so going on raises a question, and the answer to it
  // skips the step.
  await phone.answer('未完成的填写项', '跳过此步骤')
  await phone.pick('意向车型', 'KT380')
  await phone.pick('工况场景', '煤炭运输')
  await phone.tick('是否有品鉴官', '是')
  await phone.pick('配置品鉴官', '石大勇')
  await phone.pick('关注点', '油耗')
  await save(phone)
  // One step is skipped and the next one saved, so the lead goes from 30 to 50. The skipped stage
  // is stored as the text '30', while `followStatus` is a number. The photo and the chosen model
  // must be kept as well.
  expect(await held()).toMatchObject({
    followStatus: 50,
    skipFollowStatus: '30',
    intentionCarTypeName: 'KT380 载货车',
    tastingId: 1,
    brandIntroductionScreenshot: expect.stringContaining('.png'),
  })
})

test('the step before a long one shows from its beginning', async ({ phone, page, backend }) => {
  spare('restart', 'the page begins at its top again')
  // The low window makes the form longer than the screen, so there is something to scroll.
  await page.setViewportSize({ width: 375, height: 560 })
  await follow(phone, backend, 50)
  await phone.fill(remark)
  // The selector leaves out pages that lie covered beneath. Scrolled to its end, the form would
  // show the earlier step from the middle if it kept that position.
  await page.locator('.page:not(.covered) .page-scroll').evaluate(one => one.scrollTo(0, one.scrollHeight))
  await phone.tap('上一步')
  await expect(phone.text('明确场景')).toBeInViewport()
})

test('the talk scripts fill the first step, where new scenes drop the models that do not suit', async ({
  phone,
  backend,
}) => {
  await follow(phone, backend, 10)
  // Both models are chosen before the scene, so that the scene has one to drop.
  await phone.pick('意向车型', 'KT380', 'KT460')
  await phone.tap('拨打电话')
  await phone.tap(/您主要跑什么线路/)
  // Looking inside the dialog keeps a button of the form behind it from matching.
  await phone.button(/请选择工况场景/, phone.dialog('标准话术')).click()
  await phone.choose('砂石渣土')
  await phone.answer('标准话术', '返回')
  // The anchors allow nothing else in the row, so KT380 must be gone after '砂石渣土' was chosen in
  // the script.
  await expect(phone.row('意向车型')).toHaveText(/^\s*意向车型\s*KT460 自卸车\s*$/)
})

test('a lead is won with an order, which no other lead finds, and a revisit waits', async ({
  phone,
  page,
  backend,
}) => {
  spare('once', 'the user would search again')
  const { id, phone: number, chen, held } = await follow(phone, backend, 70)
  await phone.fill({ ...remark, 下定手机号: number })
  await phone.tick('是否下定签约', '是')
  await phone.tap('下一步')
  await phone.tap('绑定订单')
  // A search that finds nothing has to say so, and must not stand in the way of the next one.
  await phone.search('DD0')
  await expect(phone.text('未搜索到该手机号/订单号的订单信息')).toBeVisible()
  await phone.search(number)
  await page.getByRole('checkbox', { name: /^DD/ }).click()
  await phone.tap('确认')
  await save(phone)

  expect((await held()).followStatus).toBe(80)
  // Another of the same user's leads asks for free orders under the same number. It must get none,
  // since the order now belongs to the lead that was won.
  const clueId = (await leadAt(chen, 60)).id
  expect(await chen(getUnbindOrderList, { clueId, phone: number, ...wholeList })).toEqual([])
  expect(await chen(getRevisit, { clueId: id, visitType: 1 })).toMatchObject({ visitStatus: 0, overdue: 0 })
})

test('the order step is not saved without its list', async ({ phone, backend }) => {
  await backend.rule({ path: 'query-bind-order-by-phone', status: 500 })
  await follow(phone, backend, 75)
  // The missing remark is reported first. The list that failed to load stops the form once the
  // remark is there.
  await phone.tap('提交')
  await phone.expectToast('请输入您需要备注的内容')
  await phone.fill(remark)
  await phone.tap('提交')
  await phone.expectToast('订单信息尚未加载，请稍后重试')
})

test('a lead without intention is frozen for the manager, and its consultant revives it', async ({
  phone,
  backend,
}) => {
  const { phone: number, held } = await follow(phone, backend, 30)
  await phone.pick('意向等级', '无意向')
  await phone.fill(remark)
  // Without intention a reason is required, so this first attempt is refused.
  await phone.tap('提交')
  await phone.expectToast('请选择暂败原因')
  await phone.pick('暂败原因', '选择其它品牌')
  await save(phone)

  await phone.signIn(cast.provinceManager)
  await phone.openTile('暂败私海')
  await expect(phone.card(number)).toContainText('暂败·冻结中')
  // Without a checkbox the manager cannot pick the frozen lead for allocation.
  await expect(phone.card(number).getByRole('checkbox')).toHaveCount(0)

  await phone.signIn(cast.salesperson, '/digitalMarketing/clue/temporaryFailure/index')
  await phone.button('激活', phone.card(number)).click()
  await phone.answer('是否激活暂败线索')
  await phone.expectToast('激活成功')
  // The lead returns to stage 30, where it stood before it failed.
  expect((await held()).followStatus).toBe(30)
})

test('a note takes labels, and loses no custom tag', async ({ phone, backend }) => {
  const chen = backend.as(cast.salesperson)
  const { id } = await leadAt(chen, 40)
  await phone.signIn(cast.salesperson, '/digitalMarketing/clue/myClues/components/addNotes', { id })
  await phone.row('客户标签').click()
  await phone.tap('个体司机')
  await phone.tap('车队老板')
  // The space inside the label is dropped, so '急 用车' is stored as '急用车'.
  await phone.fill({ '请输入标签内容(限制最多10字)': '急 用车' })
  await phone.tap('确认提交')
  await phone.row('客户标签').click()
  await phone.tap('删除下午方便')
  await phone.tap('确认提交')
  await phone.fill(remark)
  await phone.tap('提交')
  // No toast is awaited after the submit, so the backend is asked until the note has arrived.
  // Custom labels are joined with '*,*': the old '老乡介绍' stays, '下午方便' is gone and the new one is
  // added. Of the two preset labels, just the one tapped last remains.
  await expect
    .poll(() => chen(getLabelDetail, { clueId: id }))
    .toMatchObject({ defineLabel: '老乡介绍*,*急用车', labelList: [{ name: '车队老板' }] })
})
