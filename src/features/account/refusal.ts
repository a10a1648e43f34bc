import type { OrgRecord } from '@/api/login'
import { messageOf, type ServerError } from '@/api/operation'
import { t } from '@/locale'

const texts = {
  valid: '该账号已被禁用,请联系管理员',
  workStatus: '您现已离职该公司,暂不允许操作此公司数据!',
}

/** Why the user can't work in an organisation; "" when it is open to them. */
export const orgRefusalOf = (
  { valid, workStatus }: Pick<OrgRecord, 'valid' | 'workStatus'>,
  { valid: disabled, workStatus: left } = texts,
) => (valid === false ? disabled : workStatus === false ? left : '')

const badNewPassword = 101032

/** Why the server didn't take a new password. */
export const passwordRefusalOf = (error: unknown) =>
  (error as ServerError).code === badNewPassword
    ? t('login.newPasswordShowToast[0]')
    : messageOf(error, t('login.newPasswordShowToast[1]'))
