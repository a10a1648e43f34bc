import '@server/marketing/activities'
import { salesDictionaries, tablesOf } from '@server/marketing/dictionaries'
import { internationalShelf } from '@server/gcustomer/dictionaries'
import { tenantShelf } from '@server/tenantMarketing/dictionaries'

for (const shelf of [internationalShelf, tenantShelf]) {
  const { level, customerType } = tablesOf(shelf, 'level', 'customerType')
  shelf.add({
    ...tablesOf(
      salesDictionaries,
      'activity_type',
      'org_trade',
      'org_people_num',
      'org_sale',
      'customer_source',
      'buyer_role',
      'standpoint',
    ),
    customer_level: level,
    customer_type: customerType,
  })
}
