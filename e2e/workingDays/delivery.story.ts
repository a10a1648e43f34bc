/*
 * Follows one truck through four roles, from the gate over the carrier's sign, its confirmation,
 * the receipt and the Beidou registration, to the pages that count it. The national figures are
 * read before anything happens and compared at the end, so nothing else may deliver a truck in
 * between. Each step needs the state that the one before it left behind.
 */
import { queryDetail } from '@/api/marketing/deliveryOperation'
import { queryNationalReport } from '@/api/marketing/nationalReports'
import { cast, expect, photo, spare, test, today } from '@e2e/support'
import { salesCast } from '@server/marketing/cast'

const { factoryClerk, headquarters, salesperson } = cast
const { administrator } = salesCast
/** None of this contract's trucks has left yet. */
const contract = 'HT202611802'
const vin = 'LKVTR6E40T1616043'

test('a truck leaves the gate, is signed for and registered, and counts once everywhere', async ({
  phone,
  page,
  backend,
}) => {
  spare('once', 'searches by a key, which is no tap that comes again')
  test.slow()
  await backend.rule({ path: 'contents/targetDetail', status: 500 }) // no notice covers the workbench
  // The number is looked up by the truck, as the order board is searched by it later.
  const orderNo = (await backend.as(factoryClerk)(queryDetail, { vin })).data!.orderNo!
  // Must be read before the truck leaves, or the delivery would already be in the figures.
  const before = await backend.as(administrator)(queryNationalReport, { queryDate: `${today} 10:00:00` })

  await test.step('the clerk lets it out, and enters the sign of the carrier', async () => {
    await phone.signIn(factoryClerk)
    await phone.openTile('主机出门')
    // The last eight characters, here T1616043, are enough to find the truck.
    await phone.search(vin.slice(-8))
    await expect(phone.text(contract)).toBeVisible()
    await phone.pick('类型', '销售发车')
    await phone.tap('确认出门')
    await phone.expectToast('提交成功')

    await phone.openTile('物流签收')
    await phone.card(vin).click()
    // This time comes back on the order board as the time of arrival.
    await phone.pickDate('签收时间', `${today} 10:00`)
    await phone.addFromAlbum()
    await phone.tap('确定')
    await expect(phone.card(vin)).toContainText('物流已签收')
  })

  await test.step('headquarters find the sign among their to-dos, and confirm it', async () => {
    await phone.signIn(headquarters)
    await phone.button(/待处理/, page.getByRole('region', { name: '我的待办' })).click()
    await phone.search(vin)
    await phone.card(vin).click()
    await expect(phone.button('照片 1')).toBeVisible()
    await phone.tap('确定')
    await expect(phone.card(vin)).toContainText('确认签收')
  })

  await test.step('the salesman hands in the receipt, which is approved', async () => {
    await phone.signIn(salesperson)
    await phone.openTile('车辆签收单')
    // One truck sent out under this contract is the one from the first step, as none had left
    // before.
    await expect(phone.card(contract)).toContainText('发车数量：1')
    await phone.button('创建签收单', phone.card(contract)).click()
    await phone.pickDate('签收日期', today)
    await page.getByRole('radio', { name: '纸质单' }).click()
    await phone.row('预验收工程师').click()
    await page.getByRole('option', { name: '马超群' }).click()
    await phone.tap('完成')
    await phone.addFromAlbum()
    await phone.tap('提交')
    await phone.answer('签收单生成成功', '我知道了')
    // The receipt moves to the approved tab only after this approval, which is given behind the
    // phone's back.
    await backend.decide(`车辆签收单：${contract}`)
    await phone.tab('纸质已审核').click()
    await expect(phone.card(contract)).toBeVisible()
  })

  await test.step('he registers the truck for Beidou', async () => {
    await phone.openTile('北斗登记')
    await expect(phone.card(contract)).toContainText('北斗已入网台数：0')
    await phone.button('上传北斗', phone.card(contract)).click()
    // The file name carries the truck's number, the plate and the date, joined by underscores.
    // Nothing is typed in afterwards, so the entry has just this to go by.
    const certificate = { ...photo, name: `道路运输证_${vin}_浙A11111D_${today}.png` }
    await phone.addFromAlbum(phone.button('批量上传道路运输证'), [certificate])
    await expect(phone.button('编辑')).toBeVisible()
    await phone.tap('提交审批')
    // The count goes from 0, seen before the upload, to 1 once the entry is handed in.
    await expect(phone.card(contract)).toContainText('北斗已入网台数：1')
  })

  await test.step('the contract, the order board and the national report agree', async () => {
    await phone.openTile('销售合同')
    await phone.search(contract)
    await phone.card(contract).click()
    await expect(phone.text('已发车 1辆')).toBeVisible()
    await phone.search(vin)
    // An array makes the check demand exactly one card. The order number must be followed by the
    // finished state, with only white space between.
    await expect(phone.card('创单时间')).toHaveText([new RegExp(`${orderNo}\\s*已完成`)])

    await phone.openTile('订单可视化')
    await phone.tab('已完成').click()
    await phone.search(orderNo)
    await phone.card(vin).click()
    await expect(phone.text('订单状态：已完成')).toBeVisible()
    await expect(phone.text(`实际发车时间：${today}`)).toBeVisible()
    await expect(phone.text(`签收到达时间：${today} 10:00`)).toBeVisible()

    await phone.signIn(administrator)
    await phone.openTile('全国报表')
    // One more than before, for month and year alike: 40 and 500 would become 41 and 501. Number
    // makes sure that one is added, not appended to a text.
    const [ofMonth, ofYear] = [before.monthFinishCarNum, before.yearFinishCarNum].map(one => Number(one) + 1)
    // The anchors demand the whole label, so that 41/501 can't be found inside a longer figure.
    await phone.tap(new RegExp(`^本月/本年发货\\s*${ofMonth}/${ofYear}$`))
    await expect(phone.text(`发货总数: ${ofMonth}台`)).toBeVisible()
    // The end anchor keeps a count such as 10 or 12 from passing as 1.
    await expect(phone.card(contract)).toContainText(/发货台数：\s*1$/)
  })
})
