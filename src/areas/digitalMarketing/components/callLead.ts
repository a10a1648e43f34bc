import { postRecordOperation } from '@/api/digitalMarketing/leads'
import { messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'
import { tell } from '@/services/lateNotes'
import { dial } from '@/device/phone'

/** Dials a lead, and reports the call to the server without waiting. Returns whether the phone has dialled. */
export function callLead({ id, phone }: { id: string; phone?: string }) {
  if (!phone) return false
  try {
    tell(postRecordOperation, { id }).catch(() => {})
    dial(phone)
    return true
  } catch (error) {
    toast(messageOf(error, '网络超时'))
    return false
  }
}
