import { salesBook } from '@/api/marketing/crm'
import { marketOf, serveCustomerBook } from './customerBook'
import { demoCustomers } from './demoCustomers'

export const salesMarket = serveCustomerBook(
  marketOf('sales', { title: '销售', api: salesBook, mergeable: ['2'], seed: demoCustomers }),
)
