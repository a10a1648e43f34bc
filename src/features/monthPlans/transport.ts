/** The fields of a customer's transport record that plans have. */
const TRANSPORT_KEYS = ['transportScale', 'onewayMileage', 'transportDesc'] as const

/** The stored values of cleared fields. */
const TRANSPORT_CLEAR_VALUE = { transportScale: 0, onewayMileage: 0, transportDesc: '-' }

type Values = Partial<Record<(typeof TRANSPORT_KEYS)[number], string | number | null>>

export const isEmptyTransportValue = (value: unknown) =>
  value === undefined || String(value).trim() === '-' || Number(value) === 0

/** Returns a copy that shows cleared fields as empty. */
export function normalizeTransport<T extends Values | null | undefined>(transport: T): T {
  if (!transport) return transport
  const cleared = TRANSPORT_KEYS.filter(key => isEmptyTransportValue(transport[key]))
  return { ...transport, ...Object.fromEntries(cleared.map(key => [key, ''])) }
}

/** Puts `TRANSPORT_CLEAR_VALUE` into fields that the user has emptied since the record was loaded. */
export function applyTransportClear<T extends Values | null | undefined>(
  transport: T,
  before?: Values | null,
): T {
  if (!transport || !before) return transport
  const cleared = TRANSPORT_KEYS.filter(
    key => !isEmptyTransportValue(before[key]) && isEmptyTransportValue(transport[key]),
  )
  return Object.assign(transport, Object.fromEntries(cleared.map(key => [key, TRANSPORT_CLEAR_VALUE[key]])))
}
