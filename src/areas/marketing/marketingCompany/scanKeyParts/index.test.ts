import { expect, test } from 'vitest'
import { getModelList, saveCarMessage } from '@/api/marketing/scanVerification'
import { lastSubmission } from '@/kit/page/sending'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { keyPartsOf } from '@server/marketing/delivery/keyParts'
import { orderWithVin, saleOrders } from '@server/marketing/contracts/orders'
import { http, intercept, person, signInAs } from '@server/testing'
import ScanKeyParts from './index.vue'

test('a save keeps the codes that a colleague has corrected since the truck was looked up', async () => {
  const vin = saleOrders.find(one => Boolean(one.producedAt))!.vin!
  await signInAs(cast.factoryClerk)
  const page = await mountPage(ScanKeyParts)
  const fields = page.findAll('input')
  await fields[0].setValue(vin)
  const stored = keyPartsOf(vin)!.codes
  await expect.poll(() => page.findAll('input').map(one => one.element.value)).toContain(stored.engineCode)

  const { modelCode } = orderWithVin(vin)!
  const corrected = { vinCode: vin, modelCode, modelCodeTitle: '', engineCode: 'E2' }
  await person(cast.headquarters)(saveCarMessage, corrected)
  const axle = page.findAll('input').find(one => one.element.value === stored.frontAxle)!
  await axle.setValue('F2')
  await page.tap('保存')
  await lastSubmission()
  expect(keyPartsOf(vin)!.codes).toEqual({ ...stored, engineCode: 'E2', frontAxle: 'F2' })
})

test('a truck that is looked up before the models have come gets its model all the same', async () => {
  const vin = saleOrders.find(one => Boolean(one.producedAt))!.vin!
  await signInAs(cast.factoryClerk)
  let answer = () => {}
  intercept((url, call) => {
    if (url.includes(getModelList.path))
      return new Promise(resolve => (answer = () => resolve(http(url, call))))
  })
  const page = await mountPage(ScanKeyParts)
  const fields = page.findAll('input')
  await fields[0].setValue(vin)
  await new Promise(resolve => setTimeout(resolve, 300))
  answer()
  await expect.poll(() => fields[1].element.value).toBe(orderWithVin(vin)!.modelCode)
})

test('codes count in small letters, too, when they are typed', async () => {
  const { vin = '', modelCode } = saleOrders.find(one => Boolean(one.producedAt))!
  await signInAs(cast.factoryClerk)
  const fields = (await mountPage(ScanKeyParts)).findAll('input')
  await fields[0].setValue(vin.toLowerCase())
  await expect.poll(() => fields[1].element.value).toBe(modelCode)
})
