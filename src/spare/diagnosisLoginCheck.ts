import { orgRefusalOf, type OrgRecord, type UserRecord } from '@/api/login'
import { toast } from '@/runtime/feedback'
import { kept } from '@/store/stored'

const isFactory = ({ orgCategoryId, orgExtType }: UserRecord['categorys'][number]) =>
  orgCategoryId === 1 || orgExtType === 'KORVEL_FACTORY'

/** Whether the user may use the diagnosis in an organisation. A toast tells those who can't enter it why. */
export function diagnosisLoginCheck(
  org?: Pick<OrgRecord, 'valid' | 'workStatus'>,
  user = kept.userData.get(),
) {
  if (!org || !user?.categorys?.some(isFactory)) return false
  const refusal = orgRefusalOf(org)
  if (refusal) toast(refusal)
  return !refusal
}
