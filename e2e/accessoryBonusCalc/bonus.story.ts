import dayjs from 'dayjs'
import { getPartBonusList } from '@/api/serviceStation/bonus'
import { formatMoney, sumOf } from '@/utils/money'
import { cast, expect, test, today } from '@e2e/support'

test('the figures are sums of the records', async ({ phone, backend }) => {
  const { list } = await backend.as(cast.stationManager)(getPartBonusList, {
    dsQueryType: 10,
    pageNum: 1,
    pageSize: 99,
  })
  const allPaid = phone.text(`累计提奖${formatMoney(sumOf(list, record => record.bonusAmount))}元`)
  await phone.signIn(cast.stationManager, '/serviceStation/accessoryBonusCalc/index')
  await expect(phone.text(/^待提奖[1-9]/)).toBeVisible()
  await expect(allPaid).toBeHidden()
  await phone.pickDate('开始时间', dayjs(today).subtract(2, 'year').format('YYYY-MM'))
  await expect(allPaid).toBeVisible()
  await phone.tap('提奖数据明细')
  await phone.tab('已兑现').click()
  await expect(phone.card(list[0].orderNo)).toContainText(`提奖金额(元)：${list[0].bonusAmount}`)
})
