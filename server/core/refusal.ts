import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { ServerError } from '@/api/operation'
import { firstWrong, type Check } from '@/utils/checks'
import { isPast } from './clock'

/** A code that is an HTTP status is also sent as one. */
const statusOf = (code: number) => (code > 400 && code < 500 ? code : 400) as ContentfulStatusCode

/**
 * Refuses a call when thrown, and nothing of the call is stored. The app gets the status with {`code`, `message`,
 * `causeMessage`}. An operation with an envelope sends it in there, except for 401 and 403.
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

/**
 * For a step that the state of the record doesn't allow. Pages offer none, so the record has changed since they loaded.
 */
export const statusChanged = '状态已变化，请核对后再操作'

/** Refuses with the first of a form's checks that is wrong. */
export function refuseWrong(checks: readonly Check[]) {
  const complaint = firstWrong(checks)
  if (complaint) throw new Refusal(complaint)
}

/** Refuses negative figures, by their labels: `refuseNegative({ 车身价格: report.carBodyPrice })`. */
export function refuseNegative(figures: Record<string, number | string | null | undefined>) {
  for (const [label, figure] of Object.entries(figures))
    if (Number(figure) < 0) throw new Refusal(`${label}不能小于0`)
}

/** Refuses a time that is still to come. Forms offer none, unless the clock of their phone is ahead. */
export const refuseFuture = (label: string, time: string) =>
  refuseUnless(isPast(time), `${label}不能晚于当前时间，请检查手机的日期和时间`)

/** Refuses coordinates outside the map. A form may send them as texts. */
export const refuseOffMap = (longitude: number | string, latitude: number | string) =>
  refuseUnless(Math.abs(Number(longitude)) <= 180 && Math.abs(Number(latitude)) <= 90, '位置信息有误')

/** `refuseUnless(name.trim(), '请输入客户名称')`. After it the compiler knows that the condition holds. */
export function refuseUnless(condition: unknown, message: string, code?: number): asserts condition {
  if (!condition) throw new Refusal(message, code)
}
