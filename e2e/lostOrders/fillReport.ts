import type { Phone } from '@e2e/support'

/** All of a report but its customer. */
export async function fillReport(phone: Phone, quantity: string) {
  for (const label of ['销售模式', '丢单类型', '竞品品牌', '丢单原因', '二级原因', '电池品牌'])
    await phone.pick(label)
  await phone.pick('丢单数量', quantity)
  await phone.fill({
    整车价格: 45,
    电池电量: 423,
    成交条件: '对方首付一成，分三年付清',
    逆转计划: '安排试运营',
  })
}
