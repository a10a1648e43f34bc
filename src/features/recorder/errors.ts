/*
 * Reads failures of differing shapes and turns them into the short names that the web page
 * understands. `failureOf` lets the other helpers read fields from any thrown value, and `codeOf`
 * and `wordsOf` build on it. `mapBleError` uses both to choose a name, which `refuseWithCode`
 * throws as a `CallRefused`. Callers that can go on after a failure use `ignore` or `logAs`
 * instead, which resolve to undefined.
 */
import { ErrorCode } from '@/device/hushbox/constants'
import type { SdkError } from '@/device/hushbox/sdk'
import { warn } from '@/utils/logger'
import { CallRefused } from './bridge'

/** A failure of the SDK or of the assistant's service. */
export interface Failure extends SdkError {
  statusCode?: number
  /** The service has refused the session, and renewing it didn't help. */
  selfhealed?: true
}

export const failureOf = (error: unknown) => (error ?? {}) as Failure
/**
 * With `??`, a code of 0 is kept and doesn't fall through to `errorCode`.
 */
export const codeOf = (error: unknown) => failureOf(error).code ?? failureOf(error).errorCode
/**
 * An empty message counts as none: `{ code: -3, message: '' }` gives "-3", and a thrown string
 * gives itself.
 */
export const wordsOf = (error: unknown) => String(failureOf(error).message || (codeOf(error) ?? error))

/** Some plugins use this code in place of `STALE_DISCOVERY`. */
export const unknownDevice = -2

/**
 * Several codes may share a name, so the page can't tell them apart by it. `refuseWithCode`
 * therefore sends the code along.
 */
const texts: Record<number, string> = {
  [ErrorCode.AUTHENTICATION_CREDENTIAL_INVALID_OR_EXPIRED]: 'identity_failed',
  [ErrorCode.IDENTITY_PROVIDER_UNAVAILABLE]: 'identity_failed',
  [ErrorCode.DEVICE_NOT_BOUND]: 'device_not_bound',
  [ErrorCode.INVALID_CONFIGURATION]: 'identity_failed',
  [ErrorCode.IDENTITY_TIMED_OUT]: 'identity_failed',
  [ErrorCode.UNBINDING_REQUIRES_READY_CONNECTION]: 'unbind_requires_connection',
  [ErrorCode.CLOUD_UNBIND_FAILED]: 'cloud_unbind_failed',
  [ErrorCode.UNBINDING_OPERATION_CONFLICT]: 'unbind_conflict',
  [ErrorCode.NOT_CONNECTED]: 'session_aborted',
  [ErrorCode.INVALID_DEVICE_RESPONSE]: 'device_frame_invalid',
  [ErrorCode.UNSUPPORTED_FEATURE]: 'unsupported_feature',
  [unknownDevice]: 'device_expired',
  [ErrorCode.STALE_DISCOVERY]: 'device_expired',
  [ErrorCode.OPERATION_BLOCKED]: 'busy',
  [ErrorCode.INVALID_PARAMETER]: 'invalid_parameter',
  [ErrorCode.DEVICE_REJECTED]: 'device_rejected',
  [ErrorCode.OPERATION_OUTCOME_UNKNOWN]: 'outcome_unknown',
  [ErrorCode.FILE_IO_FAILED]: 'file_io_failed',
  [ErrorCode.INCOMPLETE_TRANSFER]: 'incomplete_transfer',
  [ErrorCode.NETWORK_UNAVAILABLE]: 'network_unavailable',
  [ErrorCode.BUFFER_OVERFLOW]: 'buffer_overflow',
  [ErrorCode.FIRMWARE_UPGRADE_FAILED]: 'firmware_upgrade_failed',
}

/** Returns the web page's name for a failure of the SDK. */
export function mapBleError(error: unknown) {
  // The wording is tested first and wins over the code.
  if (/permission|权限/i.test(wordsOf(error))) return 'permission_denied'
  if (/bluetooth.*off|蓝牙.*关/i.test(wordsOf(error))) return 'bluetooth_off'
  const code = codeOf(error)
  // Codes that are strings, such as `NO_METHOD`, and numbers without an entry become `sdk_error`.
  return (typeof code === 'number' && texts[code]) || 'sdk_error'
}

export const refuseWithCode =
  (heading: string) =>
  (error: unknown): never => {
    warn(`${heading} 失败 code=${codeOf(error)} err=${wordsOf(error)}`)
    // `null` keeps the field in the JSON reply, where `undefined` would be dropped.
    throw new CallRefused(mapBleError(error), { code: codeOf(error) ?? null })
  }

export const ignore = () => undefined

/** Logs a failure that stops nothing. */
export const logAs = (heading: string) => (error: unknown) => void warn(`${heading} ${wordsOf(error)}`)
