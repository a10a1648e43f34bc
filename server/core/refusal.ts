import { isEqual } from 'es-toolkit'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { ServerError } from '@/api/operation'
import { firstWrong, type Check } from '@/utils/checks'
import { isPast } from './clock'

/** A code of HTTP's is also the status. */
const statusOf = (code: number) => (code > 400 && code < 500 ? code : 400) as ContentfulStatusCode

/**
 * Throw it to refuse a call, and nothing of the call is stored. The app gets the status with {`code`, `message`,
 * `causeMessage`}, or, but for 401 and 403, the envelope of an operation that has one.
 */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 400,
    readonly status = statusOf(code),
  ) {
    super(message)
  }

  get body(): ServerError {
    return { code: this.code, message: this.message, causeMessage: this.message }
  }
}

/** Pages offer only what can be done, so whoever tries more hasn't seen yet what has become of the record. */
export const movedOn = '状态已变化，请核对后再操作'

/** Refuses with the first of a form's checks that is wrong. */
export function refuseWrong(checks: readonly Check[]) {
  const complaint = firstWrong(checks)
  if (complaint) throw new Refusal(complaint)
}

/** Whoever takes work from the people whom he has `seen` on it hears if a colleague has just given it to others. */
export const refuseIfHandedOn = (seen: unknown, now: unknown, names: string) =>
  refuseUnless(seen === undefined || isEqual(seen, now), `同事刚刚已改派给${names}，请重新打开后再改派`)

/** For figures that a form may leave out, by their labels: `refuseNegative({ 车身价格: report.carBodyPrice })`. */
export function refuseNegative(figures: Record<string, number | string | null | undefined>) {
  for (const [label, figure] of Object.entries(figures))
    if (Number(figure) < 0) throw new Refusal(`${label}不能小于0`)
}

/** Forms offer no time that is still to come, unless their phone's clock is ahead. */
export const refuseFuture = (label: string, time: string) =>
  refuseUnless(isPast(time), `${label}不能晚于当前时间，请检查手机的日期和时间`)

/** For a position, which a form may carry as texts. */
export const refuseNoPlace = (longitude: number | string, latitude: number | string) =>
  refuseUnless(Math.abs(Number(longitude)) <= 180 && Math.abs(Number(latitude)) <= 90, '位置信息有误')

/** `refuseUnless(name.trim(), '请输入客户名称')`. After it the compiler knows that the condition holds. */
export function refuseUnless(condition: unknown, message: string, code?: number): asserts condition {
  if (!condition) throw new Refusal(message, code)
}
