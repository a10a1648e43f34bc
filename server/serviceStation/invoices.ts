/*
 * Stores the invoice details of organisations, one set per organisation to begin with, and serves
 * their list, adding, changing and deleting. The list filters by the caller's organisation itself;
 * changing and deleting go through `ownTitle`, and `fieldsOf` settles what is stored and what is
 * answered.
 */
import {
  historyInvoiceAdd,
  historyInvoiceDelete,
  historyInvoiceList,
  historyInvoiceUpdate,
  type InvoiceTitle,
} from '@/api/serviceStation/invoice'
import { collection } from '@server/core/database'
import { organisations } from '@server/core/people'
import { Refusal } from '@server/core/refusal'
import { pageOf, serve } from '@server/core/serve'

type Title = Omit<InvoiceTitle, 'id'> & { orgId: number }

const titles = collection<Title>('invoiceTitles', () =>
  organisations.all().map(({ id: orgId, name }, index) => ({
    orgId,
    orgType: 'ENTERPRISE',
    invoiceName: name,
    customerName: name,
    taxNo: `91330100MA2K${4100 + index}X`,
    address: '岚川市港城大道 88 号',
    idCard: '',
    idNo: '',
    phone: '0571-88001234',
    bank: '岚川银行港城支行',
    bankAccount: `6200 8800 ${1000 + index}`,
    email: 'invoice@korvel.example',
  })),
)

/**
 * Gives the same refusal for a missing title and for one of another organisation, so the answer
 * doesn't reveal that the id exists.
 */
function ownTitle(id: number | undefined, orgId: number) {
  const title = titles.get(id)
  if (title?.orgId !== orgId) throw new Refusal('开票信息不存在')
  return title
}

/** Only what belongs into the record. */
const fieldsOf = (title: InvoiceTitle): Omit<InvoiceTitle, 'id'> => ({
  orgType: title.orgType,
  invoiceName: title.invoiceName,
  customerName: title.invoiceName,
  taxNo: title.taxNo,
  address: title.address,
  idCard: title.idCard,
  idNo: title.idCard,
  phone: title.phone,
  bank: title.bank,
  bankAccount: title.bankAccount,
  email: title.email,
})

serve(historyInvoiceList)(({ invoiceName, orgType, ...paging }, { org }) => {
  // An empty `invoiceName` matches every title, since every string includes the empty one; without
  // an `orgType` all types pass.
  const found = titles.all(
    title =>
      title.orgId === org.id &&
      title.invoiceName.includes(invoiceName) &&
      (!orgType || title.orgType === orgType),
  )
  const { list, total } = pageOf(found.toReversed(), paging)
  return { list: list.map(title => ({ id: title.id, ...fieldsOf(title) })), total }
})
// The organisation comes from the call, and `fieldsOf` drops an `id` sent along.
serve(historyInvoiceAdd)((title, { org }) => void titles.insert({ ...fieldsOf(title), orgId: org.id }))
serve(historyInvoiceUpdate)((title, { org }) => {
  titles.update(ownTitle(title.id, org.id).id, fieldsOf(title))
})
serve(historyInvoiceDelete)(({ id }, { org }) => titles.remove(ownTitle(id, org.id).id))
