import dayjs from 'dayjs'
import { simulation } from '@/device/platform'

/** A simulated recorder card. It is kept over reloads, and all tabs share it. */
export interface SimulatedCard {
  serialNumber: string
  files: { name: string; seconds: number }[]
  /** The user, the public key, and the time of the binding. */
  owner?: { user: string; publicKey: string; since: number }
  outOfRange?: boolean
  /** The card goes out of range in the middle of transferring this file. */
  leavesDuring?: string
  recording?: { name: string; since: number; paused?: boolean }
}

interface Desk {
  bluetoothOff?: boolean
  cards: Record<string, SimulatedCard>
}

const key = 'simulatedCards'
const desk = (): Desk => JSON.parse(localStorage.getItem(key) ?? '{"cards":{}}')

function save(changes: Partial<Desk>) {
  localStorage.setItem(key, JSON.stringify({ ...desk(), ...changes }))
  dispatchEvent(new Event(key))
}

const get = (serialNumber: string): SimulatedCard => desk().cards[serialNumber] ?? { serialNumber, files: [] }

const change = (sn: string, changes: Partial<SimulatedCard>) =>
  save({ cards: { ...desk().cards, [sn]: { ...get(sn), ...changes } } })

/** A name from the recording's start, or from the next free second. */
function newName({ files }: SimulatedCard, time = Date.now()) {
  const nameAt = () => `${dayjs(time).format('YYYYMMDDHHmmss')}.opus`
  while (files.some(({ name }) => name === nameAt())) time += 1000
  return nameAt()
}

/** The cards, for the development panel and browser tests. */
export const simulatedCards = {
  get,
  change,
  all: () => (simulation().cards ?? ['HB2400A001', 'HB2400A002']).map(get),
  isBluetoothOn: () => !desk().bluetoothOff,
  turnBluetooth: (on: boolean) => save({ bluetoothOff: !on }),

  /** Starts or ends a recording. */
  pressButton(sn: string) {
    const card = get(sn)
    if (!card.recording) return change(sn, { recording: { name: newName(card), since: Date.now() } })
    const { name, since } = card.recording
    const seconds = Math.min(Math.max(1, Math.round((Date.now() - since) / 1000)), 600)
    change(sn, { recording: undefined, files: [...card.files, { name, seconds }] })
  },

  /** Reports changes in all tabs, until the returned function is called. */
  watch(changed: () => void) {
    for (const event of [key, 'storage']) addEventListener(event, changed)
    return () => [key, 'storage'].forEach(event => removeEventListener(event, changed))
  },
}
