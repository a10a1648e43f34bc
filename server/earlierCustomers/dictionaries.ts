import '@server/marketing/activities'
import { salesDictionaries } from '@server/marketing/dictionaries'
import { internationalShelf } from '@server/gcustomer/dictionaries'
import { tenantShelf } from '@server/tenantMarketing/dictionaries'

type Shelf = typeof salesDictionaries

const asAtHome = [
  'activity_type',
  'org_trade',
  'org_people_num',
  'org_sale',
  'customer_source',
  'buyer_role',
  'standpoint',
]

const tableOf = (shelf: Shelf, type: string) =>
  Object.fromEntries(shelf.get(type)!.map(one => [one.dicCode, one.dicValue]))

for (const shelf of [internationalShelf, tenantShelf])
  shelf.add({
    ...Object.fromEntries(asAtHome.map(type => [type, tableOf(salesDictionaries, type)])),
    customer_level: tableOf(shelf, 'level'),
    customer_type: tableOf(shelf, 'customerType'),
  })
