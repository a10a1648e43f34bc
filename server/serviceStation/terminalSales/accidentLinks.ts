import { saleStatus } from '@/api/serviceStation/terminalSales'
import type { Stored } from '@server/core/database'
import { accidents } from '../accidents'
import type { Sale } from './sales'

/** An accident truck lists the sales that were made for it, until they are voided or go to another. */
export function linkAccident({ id, orderNo, status, terms }: Stored<Sale>, formerId = terms.accidentId) {
  const wantedId = status === saleStatus.voided ? undefined : terms.accidentId
  for (const accident of accidents.all(one => one.id === wantedId || one.id === formerId)) {
    const others = accident.linked[2].filter(one => one.id !== id)
    const sold = accident.id === wantedId ? [...others, { id, orderNo }] : others
    accidents.update(accident.id, { linked: { ...accident.linked, 2: sold } })
  }
}
