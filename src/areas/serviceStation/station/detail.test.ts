/*
 * Checks that orders and checks reach the chosen station once, with their own data. The query
 * tells the detail page whether it deals with an order or a check, while the transfer reason and
 * the stored findings come from shared storage and must be set before mounting. Two of the tests
 * lose an answer, end the app and try again, to see that work already handed over is recognised.
 */
import { expect, test, vi } from 'vitest'
import { startCheck, subMitCheck } from '@/api/serviceStation/checkOrder'
import { storedCheckList } from '@/areas/serviceStation/components/checkHandover'
import { transferReason } from '@/areas/serviceStation/components/station'
import { t } from '@/locale'
import { endApp, lookElsewhere, mountPage } from '@/testing/page'
import { at, cast, orgs } from '@server/core/cast'
import { demoCheckCode } from '@server/serviceStation/checkOrder/cast'
import { checks } from '@server/serviceStation/checkOrder/records'
import { serviceOrders } from '@server/serviceStation/serviceOrder'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { loseAnswer, signInAs } from '@server/testing'
import StationDetail from './detail.vue'
import StationList from './index.vue'

test('an order goes to another station for its own reason, though a second one was to be transferred since', async () => {
  await signInAs(at(cast.stationManager, orgs.socialStation))
  // The order must belong to the social station, the one for which the manager is signed in.
  const workOrderId = demoOrderId('newRescue', orgs.socialStation.id)
  // Stands for another order's transfer, which writes its reason to the same shared place.
  const transferAnother = () => transferReason.set('缺少配件')
  transferReason.set('人手不足')
  const list = await mountPage(StationList, { id: String(workOrderId), orderType: 'OUT_REPAIR' })
  // The reason is overwritten once while the list is open and again on the detail page, so each of
  // them must hold on to the one it started with.
  await lookElsewhere(transferAnother)
  await vi.waitFor(() => list.get('article').trigger('click'))
  const page = await mountPage(StationDetail, {
    subFranchiseeId: String(orgs.dealer.id),
    workerOrderId: String(workOrderId),
    workerOrderType: 'OUT_REPAIR',
  })
  await lookElsewhere(transferAnother)
  await page.tap('确定服务')
  await page.shows('转派成功')
  // The station alone would not be enough: the reason shows that the first order's own text was
  // sent.
  expect(serviceOrders.get(workOrderId)).toMatchObject({
    orgId: orgs.dealer.id,
    changeReason: '人手不足',
  })
})

test('a check that was handed over without an answer is no longer offered to a station after a restart', async () => {
  await signInAs(cast.engineer)
  const taskCode = demoCheckCode('antirust')
  // Comes before the record is read, so the status stored with the findings is the one after the
  // start.
  await startCheck({ taskCode })
  const { id, status, issueRecords } = checks.find(one => one.taskCode === taskCode)!
  const query = {
    subFranchiseeId: String(orgs.dealer.id),
    checkOrderId: String(id),
    taskCode,
    ifCheckOrder: '1',
  }
  const found = { qualified: 0, problemDesc: '漆面划伤', isHandle: 1, issuePhotos: ['a.png'] }
  // The page takes the findings from this list, kept under the task code, so every item needs a
  // result before the mount.
  storedCheckList(taskCode).set({ status, items: issueRecords.map(one => ({ ...one, ...found })) })
  const page = await mountPage(StationDetail, query)
  // Set just before the tap, as only the submission is to go unanswered.
  loseAnswer(new RegExp(subMitCheck.path))
  await page.tap('到店维修')
  await page.shows('提交时报错')
  await endApp()
  const again = await mountPage(StationDetail, query)
  // The button is still there after the restart; it goes only when the server has answered that
  // the record is closed.
  await again.tap('到店维修')
  await again.shows(t('record.ended'))
  expect(again.texts('button')).not.toContain('到店维修')
})

test('an order whose transfer got no answer is no longer offered to a station after a restart', async () => {
  await signInAs(at(cast.stationManager, orgs.socialStation))
  const workerOrderId = String(demoOrderId('newRescue', orgs.socialStation.id))
  const query = { subFranchiseeId: String(orgs.dealer.id), workerOrderId, workerOrderType: 'OUT_REPAIR' }
  const page = await mountPage(StationDetail, query)
  // The transfer is carried out on the server, but the page sees an error and can't tell.
  loseAnswer(/transWorkOrder/)
  await page.tap('确定服务')
  await page.shows('确定服务时出错')
  await endApp()
  const again = await mountPage(StationDetail, query)
  await again.tap('确定服务')
  await again.shows(t('record.ended'))
  // Checked after the message has shown, when the page knows that the order has moved on.
  expect(again.texts('button')).not.toContain('确定服务')
})
