import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { simulate } from '@/device/platform'
import { storage } from '@/device/storage'
import { shownToast } from '@/runtime/feedback'
import { diagnosisLoginCheck } from '@/services/diagnosis'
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

const factory = [{ orgCategoryId: 9, orgExtType: 'KORVEL_FACTORY' }]
const open = { valid: true, workStatus: true }
it.each([
  ['the factory', open, factory, true, undefined],
  ['another company', open, [{ orgCategoryId: 9, orgExtType: 'SOCIAL' }], false, undefined],
  ['a disabled account', { ...open, valid: false }, factory, false, '该账号已被禁用,请联系管理员'],
  [
    'a company left',
    { ...open, workStatus: false },
    factory,
    false,
    '您现已离职该公司,暂不允许操作此公司数据!',
  ],
])('knows who may use the diagnosis: %s', (_, org, categorys, allowed, toast) => {
  storage.set('userData', { ...user, categorys })
  expect([diagnosisLoginCheck(org), shownToast.value?.message]).toEqual([allowed, toast])
})
