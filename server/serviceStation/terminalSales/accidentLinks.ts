import { linkedKinds } from '@/api/serviceStation/accident'
import type { Stored } from '@server/core/database'
import { accidents } from '../accidents'
import type { Sale } from './kinds'
import { isValid } from './sales'

const { sold } = linkedKinds

/**
 * Updates the sales that accident trucks list. The truck for which a sale was made lists it, and no longer the former
 * one. A sale that has come to nothing leaves all lists.
 */
export function linkAccident(sale: Stored<Sale>, formerId = sale.terms.accidentId) {
  const { id, orderNo, terms } = sale
  const changed = accidents.all(accident =>
    isValid(sale)
      ? accident.id === terms.accidentId || accident.id === formerId
      : accident.linked[sold].some(one => one.id === id),
  )
  for (const accident of changed) {
    const others = accident.linked[sold].filter(one => one.id !== id)
    const listsSale = isValid(sale) && accident.id === terms.accidentId
    const orders = listsSale ? [...others, { id, orderNo }] : others
    accidents.update(accident.id, { linked: { ...accident.linked, [sold]: orders } })
  }
}
