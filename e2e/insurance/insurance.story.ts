/*
 * Registers Beidou certificates and insurance policies for the trucks of a contract, and checks
 * which of them count at once and which wait for approval. The tests fill the forms on the phone,
 * then compare the contract's card or the backend's record with what was sent. Contract 803 serves
 * the certificates and 804 the policies and the hand-filled group. Rules that delay or break a
 * request show what a submission depends on.
 */
import { queryBdLeftVin, queryBdsBookingDetail, queryContractDetail } from '@/api/marketing/insurance'
import { cast, expect, photo, spare, test, today, type Phone } from '@e2e/support'

/**
 * The picture is the same each time. Only the name differs, and it carries the truck's VIN and
 * plate that the form is expected to come up with.
 */
const certificate = (vin: string, plate: string) => ({
  ...photo,
  name: `道路运输证_${vin}_${plate}_${today}.png`,
})

test('recognised certificates pass by themselves, and a corrected plate waits', async ({
  phone,
  page,
  backend,
}) => {
  spare('once', 'what a picture shows is typed where reading it has failed')
  const chen = backend.as(cast.salesperson)
  // Asked anew at each call, so that counts and status are those after the latest submission.
  const task = async () => (await chen(queryContractDetail, { id: 803 })).data
  const vins = (await chen(queryBdLeftVin, { id: 803 })).data.map(one => one.truckVin)
  const openForm = async () => phone.button('上传北斗', phone.card((await task()).contractNumber)).click()
  const first = certificate(vins[0], '浙A11111D')

  await phone.signIn(cast.salesperson, '/marketing/crm/insurance/index')
  await openForm()
  // The first certificate is added twice on purpose. The second to be read is refused as a
  // duplicate and stays behind as an incomplete entry.
  await phone.addFromAlbum(phone.button('批量上传道路运输证'), [
    first,
    certificate(vins[1], '浙A22222D'),
    first,
  ])
  await phone.expectToast('该车架号已存在')
  await expect(phone.button('编辑')).toHaveCount(2)
  await phone.tap('提交审批')
  // Entries 1 and 3 hold the same picture, and either may be read first, so the incomplete one can
  // be either of them.
  await phone.expectToast(/^信息[13]的信息不完整，请完善后再提交$/)
  // Recognised entries show 编辑 instead of open fields, so the card with a plate field is the
  // incomplete one, and its red button removes it.
  await page
    .locator('section.card', { has: phone.field('车牌号') })
    .locator('.van-button--danger')
    .click()
  await phone.tap('提交审批')
  await phone.expectToast('提交成功')
  await expect(phone.card((await task()).contractNumber)).toContainText('北斗已入网台数：2')

  await openForm()
  await phone.addFromAlbum(phone.button('批量上传道路运输证'), [certificate(vins[2], '浙A33333D')])
  await phone.tap('编辑')
  // The plate no longer matches what was recognised, 33333 against 33338, so this entry needs a
  // person's approval.
  await phone.fill({ 车牌号: '浙A33338D' })
  await phone.tap('提交审批')
  await phone.expectToast('提交成功')
  // The count is still 2, from the certificates that passed by themselves. The corrected one
  // doesn't count while it waits.
  expect(await task()).toMatchObject({ bdsConnectedNumber: 2, bdsAuditStatusName: '审批中' })
})

test('two policies share the trucks, which count once they have passed', async ({ phone, page, backend }) => {
  // Counts from zero, while the messages count from one, so `policy(1)` is 保单2.
  const policy = (nth: number) => page.locator('section.card', { hasText: '保单信息' }).nth(nth)
  async function fillPolicy(nth: number) {
    for (const label of ['保险公司名称', '保险生效时间', '保险生效省市']) {
      await phone.row(label).nth(nth).click()
      await phone.choose()
    }
    await phone.addFromAlbum(phone.button('上传文件', policy(nth)))
    await phone.expectToast('上传成功')
  }

  await phone.signIn(cast.salesperson, '/marketing/crm/insurance/add', { id: 804 })
  await phone.tap('上传保险')
  await policy(0).getByRole('checkbox').last().click()
  await fillPolicy(0)
  await phone.tap('新增加保单信息')
  // A click needs exactly one match, so the second policy must offer a single checkbox here.
  await policy(1).getByRole('checkbox').click()
  await phone.tap('提交审批')
  await phone.expectToast('保单2未填写保险公司名称')
  await fillPolicy(1)
  await phone.tap('提交审批')
  await phone.answer('提交审批成功', '我知道了')
  await phone.expectPage('/marketing/crm/insurance/add')

  // The approval happens on the backend, and only then are the trucks looked for in the count.
  await backend.decide('保险数据登记')
  await phone.tap('查看保险')
  await expect(phone.text('审批通过时间')).toBeVisible()
  await expect(phone.text('保险已购买台数：3')).toBeVisible()
})

/**
 * Fills the form but doesn't submit it, so a test can set its rules first and decide what should
 * follow.
 */
async function fillGroup(phone: Phone) {
  await phone.signIn(cast.salesperson, '/marketing/crm/insurance/upload', { id: 804, formType: 'bd' })
  for (const nth of [0, 1]) await phone.page.getByRole('checkbox').nth(nth).click()
  await phone.fill({ 请输入车牌号: '浙A11111D' })
  await phone.pick('北斗入网时间')
  for (const nth of [0, 1]) await phone.addFromAlbum(phone.button('上传文件').nth(nth))
}

test('a saved Beidou group reminds of the insurance, for its own trucks', async ({ phone, page }) => {
  spare('once', 'the group counts as sent although the reminder fails')
  await fillGroup(phone)
  await phone.tap('提交审批')
  await phone.answer('保证数据上传提醒', '立即去上传')
  await expect(phone.text('保单信息').first()).toBeVisible()
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(1)
})

test('a group waits for its slow pictures, and counts as sent although the reminder fails', async ({
  phone,
  backend,
}) => {
  // The uploads take two seconds and the form is submitted at once, so it has to wait for them.
  // Otherwise the stored group would lack the file keys checked below.
  await backend.rule({ path: 'busi-attach/upload-attach', delay: 2000 })
  // Without the list of uninsured trucks there is no reminder to show, and the plain success
  // message takes its place.
  await backend.rule({ path: 'query-uninsurance-vins', status: 500 })
  await fillGroup(phone)
  await phone.tap('提交审批')
  await phone.answer('提交审批成功', '我知道了')
  const stored = { fileKey: expect.any(String) }
  expect((await backend.as(cast.salesperson)(queryBdsBookingDetail, { id: 804 })).data).toMatchObject([
    { bookings: [{ driverAttachments: [stored], bdsAttachments: [stored] }] },
  ])
})

test('only a refresh that has worked says so', async ({ phone, backend }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/insurance/index')
  await expect(phone.card(/HT\d+803/)).toBeVisible()
  await phone.pullDown()
  await phone.expectToast('数据刷新完毕')
  // Clears the first toast, which could otherwise be mistaken for a second success.
  await phone.reload()
  await expect(phone.card(/HT\d+803/)).toBeVisible()
  // The toast is expected to show the message from this body.
  await backend.rule({ path: 'contract-insurance/list', status: 500, body: { message: '系统维护中' } })
  await phone.pullDown()
  await phone.expectToast('系统维护中')
  await expect(phone.text('数据刷新完毕')).toBeHidden()
})
