/*
 * Gives the international and tenant dictionaries the tables that the earlier pages look up:
 * several come from the sales dictionaries, and their own level and customerType are repeated as
 * customer_level and customer_type.
 */
import '@server/marketing/activities'
import { salesDictionaries, tablesOf } from '@server/marketing/dictionaries'
import { internationalDictionaries } from '@server/gcustomer/dictionaries'
import { tenantDictionaries } from '@server/tenantMarketing/dictionaries'

for (const dictionaries of [internationalDictionaries, tenantDictionaries]) {
  const { level, customerType } = tablesOf(dictionaries, 'level', 'customerType')
  dictionaries.add({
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
