import { stored } from './storage'

/** A unique text. `crypto.randomUUID` would need an encrypted page. */
export const newId = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

/** An id that stays the same while the app is installed. */
export function lastingId(name: string) {
  const kept = stored<string>(name, { of: 'phone' })
  if (!kept.get()) kept.set(newId())
  return kept.get()!
}

/** Identifies this installation of the app. */
export const deviceId = () => lastingId('deviceId')
