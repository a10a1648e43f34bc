import type { ContactInfo, Id } from '@/api/customerBook'
import type { VisitRecord } from '@/api/visits'
import { handOver, onResult } from '@/kit/page/handOver'
import type { LoadedRecord } from '@/kit/page/useRecord'
import { usePage } from '@/runtime/usePage'
import { isSame } from '@/utils/form'
import { interviewee } from './visitRecord'

/** Results of the page that adds a contact: the customer, or for a colleague's customer the contact. */
export const addContactSuccess = handOver<{ id: Id }>('addContactSuccess')
export const queryContactSuccess = handOver<ContactInfo>('queryContactSuccess')

/**
 * Adds a new contact to the visit's contacts, if he belongs to its customer. At a colleague's customer, he becomes the visited
 * person, too.
 */
export function useNewContact(
  visit: () => Pick<VisitRecord, 'customerId' | 'contactInfos'>,
  contactsOf: (customerId: Id) => Promise<ContactInfo[] | undefined>,
  record?: LoadedRecord,
) {
  const { loading } = usePage()
  const isItsCustomer = (id?: Id) => isSame(id, visit().customerId)
  onResult(
    addContactSuccess,
    ({ id }) =>
      isItsCustomer(id) &&
      loading('加载中', async () => {
        visit().contactInfos = (await contactsOf(id)) ?? []
      }),
    record,
  )
  onResult(
    queryContactSuccess,
    contact =>
      isItsCustomer(contact.customerId) &&
      Object.assign(visit(), interviewee(contact), { contactInfos: [contact, ...visit().contactInfos] }),
    record,
  )
}
