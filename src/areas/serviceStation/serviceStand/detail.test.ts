/*
 * Drives the station picker and the station's detail page through the handing over of checks. The
 * two pages and the tests share submitParams, which holds either full findings or just task codes,
 * so it has to be filled before a page is mounted. The query's typeUrl says for which purpose a
 * station is picked. Results are read from the request sent, from the server's records or from the
 * page.
 */
import { expect, test, vi } from 'vitest'
import { checkStatus, repair, serviceMethods, subMitCheck } from '@/api/serviceStation/checkOrder'
import { getFranchiseesList } from '@/api/serviceStation/station'
import { pickerPurposes, submitParams } from '@/areas/serviceStation/components/checkHandover'
import { t } from '@/locale'
import { endApp, lookElsewhere, mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { demoCheckCode } from '@server/serviceStation/checkOrder/cast'
import { checks } from '@server/serviceStation/checkOrder/records'
import { stations } from '@server/stations/stations'
import { allAnswered, intercept, loseAnswer, signInAs } from '@server/testing'
import StationPick from './detail.vue'
import StationPicker from './index.vue'

test.each([
  ['外出救援', serviceMethods.comingOut],
  ['到店维修', serviceMethods.inStation],
  ['到店保养', serviceMethods.inStation],
])('a check is handed to a station for "%s"', async (name, serviceMethod) => {
  await signInAs(cast.stationManager)
  // The stored method is only a starting value; the request must carry the one that belongs to the
  // tapped name.
  submitParams.save({ id: 1, issueRecords: [], remark: '', checkOrderNo: 'JC1', serviceMethod: 2 })
  let sent
  // Answering the submission here means that the made-up check needs no record on the server.
  intercept((url, { body }) => {
    if (!url.includes('submitElectircProblems')) return
    sent = JSON.parse(String(body))
    return Response.json({ code: 200 })
  })
  const page = await mountPage(StationPick, {
    subFranchiseeId: String(orgs.dealer.id),
    franchiseeType: 'FRANCHISEE',
    typeUrl: String(pickerPurposes.forService),
  })
  await page.tap(name)
  await page.tap('确定')
  expect(sent).toMatchObject({ checkOrderNo: 'JC1', serviceMethod })
})

test('a check that was handed over without an answer is no longer offered to a station after a restart', async () => {
  await signInAs(cast.headquarters)
  const taskCode = demoCheckCode('shipping')
  const { id, issueRecords, otherRecords } = checks.find(one => one.taskCode === taskCode)!
  const photos = { issuePhotos: ['a.png'], dealPhotos: ['b.png'] }
  const found = { qualified: 0, problemDesc: '漆面划伤', isHandle: repair.byStation, ...photos }
  // Every record of both lists gets the same finding and photos, so none is left without a result.
  const findings = [...issueRecords, ...otherRecords].map(one => ({ ...one, ...found }))
  submitParams.save({ id, issueRecords: findings, remark: '', checkOrderNo: taskCode, serviceMethod: 1 })
  const { toAppoint: typeUrl } = pickerPurposes
  const query = { subFranchiseeId: `${orgs.dealer.id}`, franchiseeType: 'FRANCHISEE', typeUrl: `${typeUrl}` }
  // Runs the whole way from mounting to confirming, so the attempt after the restart repeats
  // exactly what the first one did.
  async function handOver() {
    const page = await mountPage(StationPick, query)
    await page.tap('确定服务')
    await page.tap('确定')
    return page
  }
  // Has to be set before the first attempt; the second one gets its answer.
  loseAnswer(new RegExp(subMitCheck.path))
  // The error must have shown before the app ends, or the restart could cut the first attempt
  // short.
  await handOver().then(page => page.shows('确定服务时出错'))
  await endApp()
  const again = await handOver()
  await again.shows(t('record.ended'))
  expect(again.texts('button')).not.toContain('确定服务')
})

test('the checks go to their station, though its user has looked for that of another check since', async () => {
  await signInAs(cast.headquarters)
  // Reads the store anew at each call, so the last line sees the state after the hand-over.
  const open = () => checks.all(one => one.status === checkStatus.toAllocate)
  const [first, second] = open()
  const query = { franchiseeType: 'FRANCHISEE', typeUrl: String(pickerPurposes.toAppoint) }
  submitParams.set([first.taskCode])
  const list = await mountPage(StationPicker, query)
  expect(submitParams.get()).toBeUndefined() // a station from a shared link must not get these checks
  // Retried until the list has loaded, since get throws while there is no article.
  await vi.waitFor(() => list.get('article').trigger('click'))
  const page = await mountPage(StationPick, { ...query, subFranchiseeId: String(orgs.dealer.id) })
  // Overwrites the shared codes while the detail page is open, so a page that read them only on
  // confirming would send the second check.
  await lookElsewhere(() => submitParams.set([second.taskCode]))
  await page.tap('确定服务')
  await page.tap('确定')
  await expect.poll(() => checks.get(first.id)!.customerId).toBe(orgs.dealer.id)
  // The second check must be unchanged in every field, not merely still open.
  expect(open()).toContainEqual(second)
})

test('the station picker begins within 10 km, and keeps the radius that its user chooses', async () => {
  await signInAs(cast.headquarters)
  const radii: number[] = []
  intercept((url, { body }) => {
    if (!url.includes(getFranchiseesList.path)) return
    const { pageNum, searchRadius } = JSON.parse(String(body))
    // Only first pages count, so loading more of the same list adds no radius.
    if (pageNum === 1) radii.push(searchRadius)
  })
  const page = await mountPage(StationPicker)
  await page.tap('10km')
  await page.tap('200km')
  // The label now reads 200km, so this tap opens the choice again rather than choosing the same
  // radius.
  await page.tap('200km')
  await page.tap('不限')
  await allAnswered()
  await mountPage(StationPicker)
  await allAnswered()
  // One entry for the first mount, one for each of the two changes, and one for the second mount,
  // which starts at once with the radius chosen last.
  expect(radii).toEqual([10_000, 200_000, 10_000_000, 10_000_000])
})

test('a station that has left no phone number says so', async () => {
  await signInAs(cast.stationManager)
  stations.update(orgs.dealer.id, { hotline1: '' })
  const page = await mountPage(StationPick, { subFranchiseeId: String(orgs.dealer.id) })
  // The button comes with the station's data, so the click is tried until it is there.
  await vi.waitFor(() => page.get('[aria-label=拨打电话]').trigger('click'))
  await page.shows('电话号码不能为空')
})
