import { expect, test } from 'vitest'
import { deliveTypes, receiptChecks, type SignerParty } from '@/api/marketing/shippingReceipt'
import { firstWrong } from '@/utils/checks'

const party = (changes: Partial<SignerParty>): SignerParty => ({
  contractRole: 1,
  contractRoleName: '买受方',
  signPartyName: '海川物流',
  customerCategory: 1,
  signerCandidates: [1, 2].map(individualId => ({ individualId, individualName: '钱卫东' })),
  authenticationStatus: 2,
  authenticationStatusName: '已认证',
  ...changes,
})

test.each<[string, SignerParty[] | undefined, string | undefined]>([
  ['parties that failed to load', undefined, '未获取到签署方信息，请重新加载'],
  ['a buyer with two signers', [party({})], '请选择买受方的签章员'],
  ['a seller with two signers', [party({ contractRole: 2 })], undefined],
  ['a person, whose card offers no signer', [party({ customerCategory: 2 })], undefined],
  [
    'an uncertified party',
    [party({ authenticationStatus: 1 }), party({})],
    '买受方需要完成电子签平台客户认证',
  ],
])('checks an electronic receipt with %s', (_, contractSignatureRecordDTOList, complaint) => {
  const receipt = {
    contractId: 1,
    deliveType: deliveTypes.fetched,
    sealType: 1,
    receiptVinDTOS: [{ truckVin: 'A' }],
    actualReceiptDate: '2026-03-02',
    contractSignatureRecordDTOList,
  }
  expect(firstWrong(receiptChecks(receipt))).toBe(complaint)
})
