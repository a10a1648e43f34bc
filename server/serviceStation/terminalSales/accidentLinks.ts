import type { Stored } from '@server/core/database'
import { accidents } from '../accidents'
import type { Sale } from './kinds'
import { isValid } from './sales'

/**
 * Updates the sales that an accident truck lists: those that were made for it, until they come to nothing or go to
 * another truck.
 */
export function linkAccident(sale: Stored<Sale>, formerId = sale.terms.accidentId) {
  const { id, orderNo, terms } = sale
  const wantedId = isValid(sale) ? terms.accidentId : undefined
  // The station may have linked the sale to other trucks by hand.
  const linkedTo = isValid(sale) ? [] : accidents.all(one => one.linked[2].some(order => order.id === id))
  for (const accident of accidents.all(
    one => one.id === wantedId || one.id === formerId || linkedTo.includes(one),
  )) {
    const others = accident.linked[2].filter(one => one.id !== id)
    const sold = accident.id === wantedId ? [...others, { id, orderNo }] : others
    accidents.update(accident.id, { linked: { ...accident.linked, 2: sold } })
  }
}
