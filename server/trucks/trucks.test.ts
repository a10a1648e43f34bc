/*
 * Checks the lookup of trucks by VIN against the sales book, and the form of the register's VINs
 * and plates.
 */
import { expect, it } from 'vitest'
import '@server/app'
import { salesMarket } from '@server/marketing/salesCustomers'
import { demoVin, trucks, truckWithVin } from './trucks'

it('finds a delivered truck by a typed VIN, with the customer who bought it', () => {
  const truck = truckWithVin(` ${demoVin(1).toLowerCase()} `)!
  const { id, name } = salesMarket.customers.get(truck.customerId)!
  const deals = salesMarket.deals.of(id)
  expect(truck).toMatchObject({
    ownerName: name,
    modelName: deals.customerResps![0].productCustomerResps[0].productName,
  })
  expect(truckWithVin('')).toBeUndefined()
})

it('holds only VINs and plates that the forms take', () => {
  // A truck without a plate passes through the default, but one without a VIN fails. VINs have 17
  // characters, without I, O or Q.
  const isSound = ({ vin = '', plate = '浙A12345D' }) =>
    /^[A-HJ-NPR-Z\d]{17}$/.test(vin) && /^\p{sc=Han}[A-Z]\w{5,6}$/u.test(plate)
  expect(trucks.all(one => !isSound(one))).toEqual([])
})
