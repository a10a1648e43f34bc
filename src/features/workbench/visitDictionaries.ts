import { getCustomerDict } from '@/api/marketing/crm'
import { messageOf } from '@/api/operation'
import { storage } from '@/device/storage'
import { toast } from '@/runtime/feedback'

/** By the storage key under which the visit pages look for them. */
const dictionaries = { visitTypeArr: 'visit_type', intervieweePosition: 'customer_role' }

export function storeVisitDictionaries() {
  for (const [key, dictType] of Object.entries(dictionaries)) {
    getCustomerDict({ dictType }).then(
      ({ list }) => storage.set(key, list),
      error => toast(messageOf(error)),
    )
  }
}
