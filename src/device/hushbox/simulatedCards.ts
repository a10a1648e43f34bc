import dayjs from 'dayjs'
import { clamp } from 'es-toolkit'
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

interface Simulated {
  bluetoothOff?: boolean
  cards: Record<string, SimulatedCard>
}

const key = 'simulatedCards'
const simulated = (): Simulated => JSON.parse(localStorage.getItem(key) ?? '{"cards":{}}')

function save(changes: Partial<Simulated>) {
  localStorage.setItem(key, JSON.stringify({ ...simulated(), ...changes }))
  dispatchEvent(new Event(key))
}

const get = (serialNumber: string): SimulatedCard =>
  simulated().cards[serialNumber] ?? { serialNumber, files: [] }

const change = (serialNumber: string, changes: Partial<SimulatedCard>) =>
  save({ cards: { ...simulated().cards, [serialNumber]: { ...get(serialNumber), ...changes } } })

/** Names a recording that starts now by the time, or by the next second that no other file has. */
function newName({ files }: SimulatedCard) {
  let start = dayjs()
  const name = () => `${start.format('YYYYMMDDHHmmss')}.opus`
  while (files.some(one => one.name === name())) start = start.add(1, 'second')
  return name()
}

const longestRecording = 600

/** The cards, for the development panel and browser tests. */
export const simulatedCards = {
  get,
  change,
  all: () => (simulation().cards ?? ['HB2400A001', 'HB2400A002']).map(get),
  isBluetoothOn: () => !simulated().bluetoothOff,
  turnBluetooth: (on: boolean) => save({ bluetoothOff: !on }),

  /** Starts or ends a recording. */
  pressButton(serialNumber: string) {
    const card = get(serialNumber)
    if (!card.recording)
      return change(serialNumber, { recording: { name: newName(card), since: Date.now() } })
    const { name, since } = card.recording
    const seconds = clamp(Math.round((Date.now() - since) / 1000), 1, longestRecording)
    change(serialNumber, { recording: undefined, files: [...card.files, { name, seconds }] })
  },

  /** Reports changes in all tabs, until the returned function is called. */
  watch(changed: () => void) {
    for (const event of [key, 'storage']) addEventListener(event, changed)
    return () => [key, 'storage'].forEach(event => removeEventListener(event, changed))
  },
}
