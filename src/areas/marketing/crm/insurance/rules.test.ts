import { expect, it } from 'vitest'
import { beidouOf, blankGroup } from './groups'
import {
  blankCard,
  complaintAbout,
  submissionOf,
  takeCertificate,
  takeDrivingLicence,
  type Card,
  type RegisterType,
} from './truckCards'

const picture = [{ url: 'a.png' }]
const licensed = (changes: Partial<Card> = {}) => ({
  ...blankCard(1),
  truckVin: 'A',
  carNumber: '浙A1',
  bdsStartDate: '2026-03-02',
  bdsAttachments: picture,
  ...changes,
})

it.each<[RegisterType, Card[], string | undefined]>([
  ['all', [licensed()], undefined],
  ['part', [licensed(), blankCard(2)], '请填写不办理运营证的原因'],
  ['all', [blankCard(1), licensed(), licensed({ carNumber: '' })], '信息1、3的信息不完整，请完善后再提交'],
  [
    'all',
    [licensed({ bdsStartDate: '2026-02-30' })],
    '信息1的北斗入网时间格式不正确，请手动修改为yyyy-MM-dd格式后再提交',
  ],
  ['all', [licensed(), licensed()], '信息1、2的车架号重复，请修改后再提交'],
  ['part', [licensed()], '缺少车架号：B'],
  [
    'all',
    [licensed({ truckVin: 'X' }), licensed({ truckVin: 'Y' })],
    '信息1、信息2的车架号不在北斗应入车架号中，请修改后再提交',
  ],
])('checks cards of the way %s (%#)', (registerType, forms, complaint) => {
  expect(complaintAbout({ registerType, forms, notHandleReason: ' ' }, ['A', 'B'])).toBe(complaint)
})

it('keeps the VIN when a driving licence is unreadable, and no longer counts the card as recognised', () => {
  const card = blankCard(1)
  takeCertificate(card, { vin: 'A', carNumber: '浙A1', bdsDate: '2026-03-02' })
  expect(card.isEditManualModify).toBe(true)
  takeDrivingLicence(card, {})
  expect(card).toMatchObject({ truckVin: 'A', isEdit: true, isEditManualModify: false })
})

it('leaves what was typed as it is, and keeps that card open for corrections', () => {
  const card = { ...blankCard(1), truckVin: 'typed' }
  takeCertificate(card, { carNumber: '浙A1', bdsDate: '2026-03-02' })
  takeDrivingLicence(card, { vin: 'B', plateNo: '浙A1' })
  expect(card).toMatchObject({
    truckVin: 'typed',
    carNumber: '浙A1',
    isEdit: false,
    isEditManualModify: false,
  })
})

it('compares no plates for a truck that gets no licence, since its card hides them', () => {
  const card = blankCard(1)
  takeCertificate(card, { vin: 'A', carNumber: '浙A1' })
  card.operateLicense = 2
  expect(takeDrivingLicence(card, { vin: 'B', plateNo: '浙A2' })).toBe(true)
  expect(card).toMatchObject({ truckVin: 'B', isEdit: false })
})

it('sends each plate with its own truck, however they were ticked', () => {
  const group = { ...blankGroup(['C', 'A']), plates: { A: '浙A,1', B: '浙A2', C: '浙A3' } }
  const open = ['A', 'B', 'C'].map(truckVin => ({ truckVin }))
  expect(beidouOf(group, '1', open)).toMatchObject({ vins: [open[0], open[2]], carNumber: '浙A1,浙A3' })
})

it('sends neither the certificate of a truck that gets no licence, nor a reason once all get theirs', () => {
  const submitted = (...forms: Card[]) =>
    submissionOf({ registerType: 'part', notHandleReason: '只在厂区内行驶', forms }, '1')
  expect(submitted(licensed())).toMatchObject({
    notOperateLicenseReason: '',
    bookingNewDTOList: [{ notHandleReason: '', bdsAttachments: picture }],
  })
  expect(submitted(licensed({ operateLicense: 2 }))).toMatchObject({
    notOperateLicenseReason: '只在厂区内行驶',
    bookingNewDTOList: [{ notHandleReason: '只在厂区内行驶', bdsAttachments: [] }],
  })
})
