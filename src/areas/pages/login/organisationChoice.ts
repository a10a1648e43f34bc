import { orgRefusalOf, type SignInAnswer, type TokenAnswer } from '@/api/login'
import { t } from '@/locale'
import { toast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'
import { kept } from '@/store/stored'

/** The organisation of the last session on this phone. */
export const lastOrgId = (): number | '' => kept.org(kept.userData.get()?.userId).get()?.id ?? ''

/** Enters the organisation of the last session, or else the first one. Returns false if the user has none. */
export async function enterOrganisation(answer: SignInAnswer | TokenAnswer): Promise<boolean> {
  const user = useUserStore()
  const hasToken = 'access_token' in answer
  const { userId } = hasToken ? answer.additional_user : answer
  if (!answer.orgs?.length) {
    toast(t('login.noOrgsError'))
    return false
  }
  const orgs = user.takeOrganisations(userId, answer.orgs)

  const orgName = `org_${userId}`
  const last = orgs.find(({ id }) => id === kept.org(userId).get()?.id)
  const org = last && !orgRefusalOf(last) ? last : orgs[0]
  const texts = { valid: t('login.valid'), workStatus: t('login.workStatus') }
  const refusal = orgRefusalOf(org, texts)
  if (refusal) toast(refusal)
  else if (hasToken) await user.appLoginOrg({ org, orgName, tokenInfo: answer })
  else await user.handleChooseOrg({ org, orgName, ticket: answer.ticket })
  return true
}
