import { stored } from './storage'

const kept = stored<string>('deviceId', { of: 'phone' })

/** Tells this installation of the app from all others. */
export function deviceId() {
  if (!kept.get()) kept.set(crypto.getRandomValues(new Uint32Array(3)).join('-'))
  return kept.get()!
}
