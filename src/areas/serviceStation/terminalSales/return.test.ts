import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { returnStatus, saveReturnBusiOrder } from '@/api/serviceStation/terminalSales'
import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import ReasonSheet from '@/kit/sheets/ReasonSheet.vue'
import { t } from '@/locale'
import { wouldLose } from '@/runtime/losses'
import { lookElsewhere, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { returns } from '@server/serviceStation/terminalSales/returns'
import { loseAnswer, person, signInAs } from '@server/testing'
import Return from './return.vue'
import ReturnOrder from './returnOrder/create.vue'
import { chosenReturn, newReturn, sentLine } from './returnOrder/returns'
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

test('what is chosen for a return is sent with its paper, and then going back loses nothing', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(Return, { id: String(demoSaleId('paid')) })
  await page.tap('选择配件')
  await page.findAll('[role=option]')[0].trigger('click')
  await page.tap('确认')
  await page.row('退货原因').trigger('click')
  await page.choice('编码弄错').trigger('click')
  expect(wouldLose(page.page)).toBe(true)
  await page.tap('下一步')
  expect(wouldLose(page.page)).toBe(false)
  await lookElsewhere()
  expect(wouldLose(page.page)).toBe(true) // the user has come back without sending it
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

test('a sale that a colleague has returned meanwhile is over for whoever adds the paper to his return', async () => {
  await signInAs(cast.stationManager)
  const { order, lines } = (await newReturn(String(demoSaleId('paid'))))!
  const chosen = { ...order, retReasonOption: '编码弄错', retReason: '编码弄错' }
  const photos = [{ url: demoPhoto('信息表') }]
  chosenReturn.set({ ...chosen, lines })
  const page = await mountPage(Upload)
  page
    .getComponent(PhotoGrid)
    .props('photos')!
    .push(...photos)
  await person(cast.serviceAdvisor)(saveReturnBusiOrder, {
    ...chosen,
    operateType: 'COMMIT',
    materialList: lines.map(line => sentLine({ ...line, photos })),
  })
  await page.tap('提交订单')
  await page.shows('该订单已有退货单')
  await page.shows(t('record.ended'))
})

test('a return is saved once, though its answer got lost, and can be called off', async () => {
  await signInAs(cast.stationManager)
  const saleId = demoSaleId('paid')
  const made = () => returns.where('saleId', saleId)
  const page = await mountPage(ReturnOrder, { busiPurchaseOrderId: String(saleId) })
  await page.row('退货原因').trigger('click')
  await page
    .findAll('.row')
    .findLast(row => row.text().startsWith('退货原因'))!
    .trigger('click')
  await page.choice('配件销售错误').trigger('click')
  page.getComponent(ReasonSheet).vm.$emit('submit', '型号不对')
  for (const grid of page.findAllComponents(PhotoGrid)) grid.props('photos')!.push({ url: demoPhoto('配件') })
  await flushPromises()
  loseAnswer(/saveReturn/)
  await page.tap('保存')
  await page.shows('网络超时')
  await page.tap('保存')
  await expect.poll(() => page.text()).not.toContain('保存')
  expect(made()).toMatchObject([{ status: returnStatus.saved, retReason: '型号不对' }])

  const saved = await mountPage(ReturnOrder, { busiReturnId: String(made()[0].id) })
  await saved.tap('取消')
  await saved.tap('确定')
  await expect.poll(() => made()[0].status).toBe(returnStatus.cancelled)
})
