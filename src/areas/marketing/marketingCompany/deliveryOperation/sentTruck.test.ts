/*
 * Runs one scenario over two views of a dispatched truck: the page is opened, a colleague uploads
 * a new sheet while the user looks elsewhere, and the new photo has to appear without a reload by
 * hand.
 */
import { expect, test } from 'vitest'
import { batchAaddReleaseFile, queryLeaveFactory } from '@/api/marketing/deliveryOperation'
import { lookElsewhere, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { person, signInAs } from '@server/testing'
import ReceiptSheet from './detail.vue'
import SentCarsDetails from './sentCarsDetails.vue'

test.each([
  ['the sheet', ReceiptSheet],
  ['the details', SentCarsDetails],
])('%s of a sent truck shows what a colleague has uploaded since it was opened', async (_, view) => {
  await signInAs(cast.headquarters)
  const [truck] = (await queryLeaveFactory({ hasLeft: true, pageNum: 1, pageSize: 1 })).list
  const page = await mountPage(view, { id: String(truck.id), vin: truck.vin })
  const receiptPhotoUrl = demoPhoto('新签收单')
  await lookElsewhere(() =>
    person(cast.factoryClerk)(batchAaddReleaseFile, { dataList: [truck], fileList: [{ receiptPhotoUrl }] }),
  )
  // Compares the file name alone, so the path under which the picture is served doesn't matter.
  await expect.poll(() => page.html()).toContain(receiptPhotoUrl.split('/').at(-1))
})
