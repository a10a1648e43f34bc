import { expect, test } from 'vitest'
import { addActiveOrder, couponOrderStatus, getActiveOrderList } from '@/api/serviceStation/activeOrder'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { person, signInAs } from '@server/testing'
import create from './create.vue'

test('an edit keeps what a colleague has changed meanwhile', async () => {
  await signInAs(cast.serviceAdvisor)
  const query = { orderNo: '', status: couponOrderStatus.binding, pageNum: 1, pageSize: 1 }
  const stored = async () => (await getActiveOrderList(query)).list[0]
  const { id, crmInfo, remark, couponOrderItemDTOList } = await stored()
  const page = await mountPage(create, { id: String(id) })
  const itemList = couponOrderItemDTOList.map(({ couponConfigId, vehicleType }) => ({
    couponConfigId,
    vehicleType,
    quantity: 3,
  }))
  await person(cast.stationManager)(addActiveOrder, {
    id,
    crmInfo,
    remark,
    address: '货运大道208号',
    itemList,
  })
  await page.get('[placeholder=请输入备注]').setValue('月底前绑定')
  await page.tap('保存')
  expect(await stored()).toMatchObject({
    address: '货运大道208号',
    remark: '月底前绑定',
    couponOrderItemDTOList: [{ quantity: 3 }],
  })
})
