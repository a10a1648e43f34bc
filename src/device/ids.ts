import { stored } from './storage'

/** A text that nobody else gets. Unlike `crypto.randomUUID`, it also works on a page that came without encryption. */
export const newId = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

/** One that stays the same for as long as the app is installed. */
export function lastingId(name: string) {
  const kept = stored<string>(name, { of: 'phone' })
  if (!kept.get()) kept.set(newId())
  return kept.get()!
}

/** Tells this installation of the app from all others. */
export const deviceId = () => lastingId('deviceId')
