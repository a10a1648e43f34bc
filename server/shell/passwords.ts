import { anybody } from '@/api/audience'
import { appResetPassword } from '@/api/login'
import { endAssistantSessions } from '@server/assistant/service'
import type { Stored } from '@server/core/database'
import { decryptPassword } from '@server/core/keys'
import { fullNumber, hashPassword, isPasswordOf, users, userWithNumber, type User } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { endOtherSessions } from '@server/core/session'
import { checkSecret, forgetFailures } from '@server/core/wrongSecrets'
import { ownerOf } from './answers'
import { withPin } from './pins'

/** The refusal is the same for a wrong password and an unknown number, so nobody learns who has an account. */
export function userByPassword(number: string, encrypted: string) {
  const user = userWithNumber(number)
  const password = decryptPassword(encrypted)
  checkSecret(`password ${number}`, () => isPasswordOf(user, password), '手机号或密码错误')
  return user!
}

const isGood = (password: string) => /^(?=.*[a-z])(?=.*\d).{8,20}$/i.test(password)

/** The code that tells the app to ask for another password. */
const badNewPassword = 101032

/** Also signs the user out everywhere else. */
function changePassword(user: Stored<User>, encrypted: string, token?: string) {
  const password = decryptPassword(encrypted)
  refuseUnless(
    isGood(password) && !isPasswordOf(user, password),
    '新密码需为8至20位，含字母和数字，且不能与原密码相同',
    badNewPassword,
  )
  users.update(user.id, { passwordHash: hashPassword(password) })
  forgetFailures(`password ${fullNumber(user)}`)
  endOtherSessions(user.id, token)
  endAssistantSessions(user.id)
}

/** A session alone isn't enough: somebody who finds an unlocked phone could take the account over. */
serve(appResetPassword, anybody, ({ captcha, password, ...account }, { token }) => {
  const number = fullNumber(account)
  withPin(number, 'resetPwd', captcha, () => changePassword(ownerOf(number), password, token))
})
