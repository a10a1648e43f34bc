import { expect, test } from 'vitest'
import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { returns } from '@server/serviceStation/terminalSales/returns'
import { signInAs } from '@server/testing'
import Return from './return.vue'
import { chosenReturn } from './returnOrder/returns'
import Upload from './upload.vue'

test('another part in a return leaves the quantities of the others', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Return, { id: String(demoSaleId('paid')) })
  await page.shows('退货配件')
  async function choose(place: number) {
    await page.tap('选择配件')
    await page.findAll('[role=option]')[place].trigger('click')
    await page.tap('确认')
    return page.findAllComponents(QuantityStepper).map(one => one.props('modelValue'))
  }
  expect(await choose(0)).toEqual([2])
  await page.getComponent(QuantityStepper).vm.$emit('update:modelValue', 1)
  expect(await choose(1)).toEqual([1, 1])
})

test('what is chosen for a return is sent with its paper', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Return, { id: String(demoSaleId('paid')) })
  await page.tap('选择配件')
  await page.findAll('[role=option]')[0].trigger('click')
  await page.tap('确认')
  await page.row('退货原因').trigger('click')
  await page.choice('编码弄错').trigger('click')
  await page.tap('下一步')
  const chosen = chosenReturn.get()! // in the app, the page stays below the next one
  await mountPage(() => null)
  chosenReturn.set(chosen)
  const next = await mountPage(Upload)
  await next.tap('提交订单')
  await next.shows('请上传开具红字增值税专用发票信息表照片')
  next
    .getComponent(PhotoGrid)
    .props('photos')!
    .push({ url: demoPhoto('信息表') })
  await next.tap('提交订单')
  await next.shows('提交成功')
  expect(returns.all().at(-1)).toMatchObject({
    saleId: demoSaleId('paid'),
    retReason: '编码弄错',
    lines: [{ quantity: 2, photos: [demoPhoto('信息表')] }],
  })
})
