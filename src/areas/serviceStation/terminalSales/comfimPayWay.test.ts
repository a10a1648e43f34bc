import { expect, test } from 'vitest'
import { busiTypes, changePaymentWay, payWays } from '@/api/serviceStation/payment'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { person, signInAs } from '@server/testing'
import comfimPayWay from './comfimPayWay.vue'

const { stationManager, headquarters } = cast

test.each([
  [stationManager, payWays.transfer, ['更改', '取消支付', '确认支付']],
  [headquarters, payWays.transfer, ['返回列表']],
  [headquarters, payWays.byCode, ['确认支付']],
])("a station's payment offers only what the server allows (%#)", async (user, payWay, offered) => {
  const business = { busiId: demoOrderId('unpaid'), busiType: busiTypes.costs }
  await person(stationManager)(changePaymentWay, { ...business, payWay })
  await signInAs(user)
  const page = await mountPage(comfimPayWay, {
    orderId: String(business.busiId),
    busiType: String(business.busiType),
  })
  const known = ['更改', '取消支付', '确认支付', '返回列表']
  const buttons = () =>
    page
      .findAll('button')
      .map(one => one.text())
      .filter(text => known.includes(text))
  await expect.poll(buttons).toEqual(offered)
})
