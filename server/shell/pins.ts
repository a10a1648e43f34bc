import { randomInt } from 'node:crypto'
import { anybody } from '@/api/audience'
import { appSendPin, type PinPurpose } from '@/api/login'
import { now } from '@server/core/clock'
import { callerAddress } from '@server/core/development'
import { sendText } from '@server/core/outbox'
import { fullNumber } from '@server/core/people'
import { Refusal, refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'
import { checkSecret } from '@server/core/wrongSecrets'
import { checkPuzzle } from './puzzle'

const purposes: Record<PinPurpose, string> = { login: '登录', resetPwd: '重置密码' }
const minutes = 5
/** How long a user has to wait for another PIN, in the app, too. */
const pause = 60_000
const mostOfOneCaller = 10

/** The PINs that are still valid, by purpose and number. */
const pins = shortLived<{ pin: string; sentAt: number; caller: string }>('pins', minutes)

/** A number without an account gets a PIN, too, so the caller doesn't learn whether it has one. */
serve(appSendPin, anybody, ({ checkCode, optType, length, ...to }, { http }) => {
  checkPuzzle(to.phone, checkCode)
  const number = fullNumber(to)
  refuseUnless(/^\+\d{6,16}$/.test(number), '请输入正确的手机号')
  const key = `${optType} ${number}`
  const caller = callerAddress(http)
  const isTooSoon = now() - (pins.get(key)?.sentAt ?? 0) < pause
  if (isTooSoon || pins.count(one => one.caller === caller) >= mostOfOneCaller)
    throw new Refusal('获取验证码过于频繁，请稍后再试', 429)
  const pin = String(randomInt(10 ** length)).padStart(length, '0')
  pins.put(key, { pin, sentAt: now(), caller })
  sendText(number, `【Korvel】验证码 ${pin}，用于${purposes[optType]}，${minutes}分钟内有效，请勿告诉他人。`)
})

export function checkPin(number: string, purpose: PinPurpose, pin: string) {
  const sent = pins.get(`${purpose} ${number}`)
  checkSecret(`pin ${number}`, () => sent?.pin === String(pin), '验证码错误或已过期')
}

export const forgetPin = (number: string, purpose: PinPurpose) => pins.remove(`${purpose} ${number}`)

/** Does something that needs a PIN, and uses that up. If the act is refused, the PIN stays valid. */
export function withPin<T>(number: string, purpose: PinPurpose, pin: string, act: () => T) {
  checkPin(number, purpose, pin)
  const answer = act()
  forgetPin(number, purpose)
  return answer
}
