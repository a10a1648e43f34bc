import { Capacitor } from '@capacitor/core'

/**
 * What the browser's drivers answer in place of a phone, kept over reloads. Tests and the gallery script it:
 * `simulate({ platform: 'ios' })` shows what an iPhone's user sees.
 */
export interface Simulation {
  platform?: 'android' | 'ios'
  /** The phone number that the carrier knows. Without one there is no carrier. */
  simNumber?: string
  /** Who WeChat and Apple say that the user is; "" for a user who cancels. */
  wechat?: string
  apple?: string
  camera?: 'refused'
  /** The server refuses every file, or the network loses it. */
  upload?: 'refused' | 'lost'
  /** The phone has no WeChat, or can't say whether it has. */
  miniProgram?: 'missing' | 'failed'
  /** The version that a live update has left. */
  version?: string
  /**
   * What plugins answer, by the beginning of the call: `{ 'scenenativeplugin sceneNativeCall login': '{}' }`.
   * A plugin without an answer is missing.
   */
  plugins?: Record<string, string>
  /** In WGS-84, after some milliseconds; or the user refuses; or no answer ever comes. */
  position?: { longitude: number; latitude: number; after?: number } | 'refused' | 'lost'
  /** Permissions that the user refuses, by Android's names. */
  refused?: string[]
  /** The serial numbers of the recorder cards around a simulated platform, in place of the usual two. */
  cards?: string[]
  /** The recorder shows its diagnostic dialogs. */
  recorderDialogs?: boolean
}

const key = 'simulation'

export function simulation(): Simulation {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '{}')
  } catch {
    return {} // the browser forbids its storage
  }
}

export function simulate(answers: Simulation) {
  localStorage.setItem(key, JSON.stringify({ ...simulation(), ...answers }))
}

/** True in the installed app, where the phone's own facilities answer. */
export const onPhone = Capacitor.isNativePlatform()

/** A constant of the build: the stand-ins that sign anybody in fall out of the production one. */
export const isProduction = import.meta.env.MODE === 'production'

export const platform = () =>
  onPhone ? (Capacitor.getPlatform() as 'android' | 'ios') : (simulation().platform ?? 'web')
