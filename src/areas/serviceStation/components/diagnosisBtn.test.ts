import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { storage } from '@/device/storage'
import diagnosisBtn from './diagnosisBtn.vue'

const user = { orgExtId: 3, accountId: 202, accountName: '陈立', phone: '138' }
const truck = { truckVin: 'VIN1', serviceStationName: '岚川站' }

it.each([
  ['the truck of an order', 'SOCIAL', truck, 'orderDiagnosis', 'VIN1'],
  ['the truck of a factory order', 'KORVEL_FACTORY', { baseInfo: truck }, 'orderDiagnosis', 'VIN1'],
  ['no truck', 'KORVEL_FACTORY', { ...truck, baseInfo: { serviceStationName: '岚川站' } }, 'diagnosis', ''],
])('diagnoses %s', async (_, orgTypeData, orderDetailData, method, vin) => {
  simulate({ platform: 'android' })
  storage.set('userData', user)
  const called = vi.fn()
  addEventListener('plugincall', called, { once: true })
  await mount(diagnosisBtn, { props: { orgTypeData, orderDetailData } }).get('button').trigger('click')
  const [, called_, ...rest] = called.mock.calls[0][0].detail.split(' ')
  expect(called_).toBe(method)
  expect(rest.join(' ')).toBe(
    '{"token":"","roleType":3,"userId":202,"userName":"陈立","phone":"138","station":"岚川站"}' +
      (vin && ` ${vin}`),
  )
})

it('is not there on an iPhone', () => {
  simulate({ platform: 'ios' })
  expect(mount(diagnosisBtn).find('button').exists()).toBe(false)
})
