import { expect, test } from 'vitest'
import {
  applyDetailFranchisees,
  applyKinds,
  applyList,
  newSaveApply,
} from '@/api/serviceStation/serviceApply'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { person, signInAs } from '@server/testing'
import detail from './detail.vue'

test('a save keeps what a colleague has changed meanwhile', async () => {
  await signInAs(cast.engineer)
  const { list } = await applyList({
    orderType: applyKinds.outing,
    orderStatus: 740,
    pageNum: 1,
    pageSize: 1,
  })
  const { id, workOrderId, mileage } = list[0]
  const page = await mountPage(detail, {
    applyOrderId: String(id),
    workOrderId: String(workOrderId),
    orderType: String(applyKinds.outing),
    isEdit: '1',
  })
  const place = { longitude: 120.2, latitude: 30.2, workerDepartAddress: '货运大道208号' }
  const theirs = {
    type: 1 as const,
    id,
    workOrderId,
    reason: '客户等待救援',
    mileage: String(mileage),
    ...place,
  }
  await person(cast.secondEngineer)(newSaveApply, theirs)
  await page.get('[placeholder=请输入外出单程里程数]').setValue('44')
  await page.tap('保存')
  expect(await applyDetailFranchisees({ applyOrderId: id, workOrderId })).toMatchObject({
    reason: '客户等待救援',
    baseInfo: { workerDepartAddress: '货运大道208号' },
    outgoingInfo: { originalMileage: 44 },
  })
})
