/*
 * Keeps the invoice details that an organisation has stored and lets signed-in callers list, add,
 * change and delete those of their own organisation. Existing titles are reached through `ours`,
 * and what a client sends passes through `checkedFields` before it is stored.
 */
import { signedIn } from '@/api/audience'
import {
  historyInvoiceAdd,
  historyInvoiceDelete,
  historyInvoiceList,
  historyInvoiceUpdate,
  isComplete,
  type InvoiceTitle,
} from '@/api/serviceStation/invoice'
import { collection } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'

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
 * Changing and deleting look the title up here first, so an id from another organisation finds
 * nothing.
 */
const ours = visible(titles, '开票信息', (title, { org }) => title.orgId === org.id)

/** The fields of a title that are stored. */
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

/**
 * Refuses an empty or blank name first, so that it gets its own message, then copies the known
 * fields. An `id` or `orgId` sent along is thus dropped.
 */
function checkedFields(title: InvoiceTitle) {
  refuseUnless(title.invoiceName.trim(), '请输入抬头名称')
  refuseUnless(isComplete(title), '请完善开票信息')
  return fieldsOf(title)
}

serve(historyInvoiceList, signedIn, ({ invoiceName, orgType, ...paging }, call) => {
  const found = ours(call).all(
    title => finds(invoiceName, title.invoiceName) && (!orgType || title.orgType === orgType),
  )
  // `fieldsOf` leaves `orgId` out of the answer and sets `customerName` and `idNo` from
  // `invoiceName` and `idCard`.
  return pageOf(found.toReversed(), paging, title => ({ id: title.id, ...fieldsOf(title) }))
})
// The organisation is taken from the call, not from the form.
serve(
  historyInvoiceAdd,
  signedIn,
  (title, { org }) => void titles.insert({ ...checkedFields(title), orgId: org.id }),
)
serve(historyInvoiceUpdate, signedIn, (title, call) => {
  titles.update(ours(call).need(title.id).id, checkedFields(title))
})
serve(historyInvoiceDelete, signedIn, ({ id }, call) => titles.remove(ours(call).need(id).id))
