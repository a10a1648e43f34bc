import { pick } from 'es-toolkit'
import { expect } from 'vitest'
import * as api from '@/api/serviceStation/borrowOrder'
import type { RandomWork } from '@server/randomWork'
import { centralStoreId, materials } from '../stock'
import { managers, someParts } from '../testing'
import { borrowOrders, figuresOf, holdingsOf } from '.'

const isManagers = ({ memberId }: { memberId: number }) => managers.some(one => one.member.id === memberId)

export const randomWork: RandomWork = {
  steps: {
    async 'borrow parts'(dice) {
      const who = dice.oneOf(managers)
      const [example] = borrowOrders.all(one => one.memberId === who.member.id)
      const { data: id } = await who(api.saveOrEditBorrowOrder, {
        ...pick(example, ['province', 'city', 'district', 'address', 'contactPhone', 'remark']),
        supplierWarehouseId: centralStoreId,
        materialItems: [someParts(dice)],
      })
      return who(api.submitBorrowOrderApproval, { id })
    },
    async 'give borrowed parts back'(dice) {
      const who = dice.oneOf(managers)
      const { id: borrowId, lines } = dice.oneOf(borrowOrders.all(one => one.memberId === who.member.id))
      const { materialNo } = materials.get(dice.oneOf(lines).materialId)!
      const { data: id } = await who(api.saveOrEditReturnOrder, {
        borrowId,
        type: String(api.returnTypes.givenBack),
        remark: '',
        busiAttachDTOList: [],
        materialItems: [{ materialNo, quantity: dice.upTo(3), busiAttachDTOList: [] }],
      })
      return who(api.submitReturnOrder, { id })
    },
  },

  rules: {
    'nothing that was borrowed is promised twice': () => () => {
      for (const holding of holdingsOf(borrowOrders.all(isManagers)))
        expect(figuresOf(holding).available, holding.order.orderNo).toBeGreaterThanOrEqual(0)
    },
  },
}
