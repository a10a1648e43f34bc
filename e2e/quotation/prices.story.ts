import { queryPersonCarOffer } from '@/api/marketing/quotation'
import { cast, expect, test, type Phone } from '@e2e/support'

async function chooseModel(phone: Phone) {
  await phone.tap('请输入车型编码或者车型名称')
  await phone.choose('KT6 纯电牵引车 423kWh')
  await expect(phone.text('磷酸铁锂 423kWh'), 'its prices are there').toBeVisible()
}

test('a price is stored as typed, for its owner alone, and one too low is forbidden', async ({
  phone,
  backend,
}) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/quotation/personal')
  await chooseModel(phone)
  await phone.tap('修改个人报价')
  await phone.field('请输入修改价格').pressSequentially('501000.5')
  await phone.tap('确定')
  await phone.expectToast('修改成功')
  await expect(phone.text('501,000.5')).toBeVisible()
  expect(await backend.as(cast.secondSalesperson)(queryPersonCarOffer, { id: 1 })).toMatchObject({
    personOffer: 520_000,
  })

  await phone.open('/marketing/crm/quotation/vehicleModel')
  await chooseModel(phone)
  await phone.fill({ 请输入期望价格: 469_999 })
  await phone.tap('确认')
  await expect(phone.text('禁止销售')).toBeVisible()
})
