/*
 * Two stories that follow a booking through its states. Reservations are handled first by a
 * station and then by headquarters, each card being found again by its number. At the gate,
 * tickets are made as QR images from backend data and scanned one after another, and the day's
 * count of admitted visitors is compared before and after.
 */
import { toBuffer } from 'qrcode'
import { getTravelOrderByVisitNo, travelSingleVistors } from '@/api/svcdesk/travel'
import { cast, expect, spare, test, today } from '@e2e/support'

test('a station turns a reservation into a repair; the factory cancels another', async ({ phone }) => {
  await phone.signIn(cast.stationManager, '/svcdesk/reservation/index')
  // The text is read before the conversion because a card found by its button 转服务工单 may be another
  // one afterwards. The YY number keeps pointing to the same reservation.
  const waiting = await phone.card('转服务工单').first().innerText()
  const reservation = phone.card(waiting.match(/YY\d+/)![0])
  await phone.button('转服务工单', reservation).click()
  await phone.answer('请与客户联系后再确定是否需要转服务工单')
  await phone.expectToast('转单成功')
  await expect(reservation).toContainText('已转单')
  await reservation.click()
  await phone.tap(/^WO\d+$/)
  await phone.expectPage('/serviceStation/serviceOrder/franchiseDetail')
  await expect(phone.text('顺便检查轮胎磨损').first()).toBeVisible()

  await phone.signIn(cast.headquarters, '/svcdesk/reservation/index')
  // Read before the cancellation for the same reason: first() is looked up anew at each use.
  const next = await phone.card('预约单号').first().innerText()
  await phone.button('取消预约单').first().click()
  await phone.tap('确定')
  await phone.expectToast('请输入异常完工原因')
  await phone.fill({ 请填写异常完工原因: '客户改约' })
  await phone.tap('确定')
  await expect(phone.card(next.match(/YY\d+/)![0])).toContainText('异常完工')
})

test('the gate admits a ticket once, and a visitor by the number', async ({ phone, backend }) => {
  spare('restart', 'the user would scan again')
  spare('lost', 'the user would scan again')
  spare('once', 'the user would scan again')
  const gate = backend.as(cast.headquarters)
  // The counts below rest on an order with exactly three visitors still to be checked.
  const { visitNo } = (await gate(travelSingleVistors, { currentTime: today })).list.find(
    one => one.noCheckNum === 3,
  )!
  const { id, visitorList } = await gate(getTravelOrderByVisitNo, { visitNo })
  const ticket = JSON.stringify({
    channel: 'travel',
    info: { id, currentVisitCode: visitorList![1].visitCode },
  })
  // Draws the text as a QR code in a PNG and hands it over as a photo, so the page has to decode
  // it as it would a real picture.
  const scan = async (button: string, text: string) =>
    phone.addPhoto(button, { name: 'code.png', mimeType: 'image/png', buffer: await toBuffer(text) })

  await phone.signIn(cast.headquarters, '/svcdesk/checkTravelTicket/index')
  await expect(phone.card(today)).toContainText('实际入园：2人')
  await phone.card(today).click()
  await scan('检票', ticket)
  await phone.expectToast('验票成功')
  // The same ticket again: it has to be refused and must not raise the count.
  await scan('下一个', ticket)
  await phone.answer('该票已被检过')
  // A readable code that holds no ticket leads to entry by hand, which the next steps use.
  await scan('下一个', 'travel agency')
  await phone.expectToast('扫码错误,请手动录入')
  await phone.fill({ 输入预约单号: visitNo })
  await phone.tap('查询')
  await expect(phone.button('已检票', phone.card(visitorList![1].name))).toBeVisible()
  // One of the three was admitted, so two can still be checked in.
  await expect(phone.button('检票')).toHaveCount(2)
  await phone.tap('完成')
  await phone.expectPage('/svcdesk/checkTravelTicket/appointmentDetail')
  await phone.tap('返回')
  // Up from 2 by one, although the ticket was scanned twice.
  await expect(phone.card(today)).toContainText('实际入园：3人')
})
