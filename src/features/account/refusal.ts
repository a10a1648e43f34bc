import { messageOf, type ServerError } from '@/api/operation'
import { t } from '@/locale'

const badNewPassword = 101032

/** Returns why the server didn't take a new password. */
export const passwordRefusalOf = (error: unknown) =>
  (error as ServerError).code === badNewPassword
    ? t('login.newPasswordShowToast[0]')
    : messageOf(error, t('login.newPasswordShowToast[1]'))
