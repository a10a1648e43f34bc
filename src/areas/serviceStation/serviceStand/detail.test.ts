import { expect, test, vi } from 'vitest'
import { serviceMethods } from '@/api/serviceStation/checkOrder'
import { pickerPurposes, submitParams } from '@/areas/serviceStation/components/checkHandover'
import { mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { stations } from '@server/stations/stations'
import { intercept, signInAs } from '@server/testing'
import StationPick from './detail.vue'

test.each([
  ['外出救援', serviceMethods.comingOut],
  ['到店维修', serviceMethods.inStation],
  ['到店保养', serviceMethods.inStation],
])('a check is handed to a station for "%s"', async (name, serviceMethod) => {
  await signInAs(cast.stationManager)
  submitParams.save({ id: 1, issueRecords: [], remark: '', checkOrderNo: 'JC1', serviceMethod: 2 })
  let sent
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

test('a station that has left no phone number says so', async () => {
  await signInAs(cast.stationManager)
  stations.update(orgs.dealer.id, { hotline1: '' })
  const page = await mountPage(StationPick, { subFranchiseeId: String(orgs.dealer.id) })
  await vi.waitFor(() => page.get('[aria-label=拨打电话]').trigger('click'))
  await page.shows('电话号码不能为空')
})
