import dayjs from 'dayjs'
import { simulation } from '@/device/platform'

/** A card on the desk. It belongs to no sign-in: it outlives reloads, and every tab sees it. */
export interface SimulatedCard {
  serialNumber: string
  files: { name: string; seconds: number }[]
  /** Whom it is bound to, with which public key, and since when. */
  owner?: { user: string; publicKey: string; since: number }
  outOfRange?: boolean
  /** It goes out of range half-way through the transfer of this file. */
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

/** A file is named by its beginning, or the next second that is free. */
function newName({ files }: SimulatedCard, time = Date.now()) {
  const nameAt = () => `${dayjs(time).format('YYYYMMDDHHmmss')}.opus`
  while (files.some(({ name }) => name === nameAt())) time += 1000
  return nameAt()
}

/** What hands do to the cards: the development panel's, and the stories'. */
export const simulatedCards = {
  get,
  change,
  all: () => (simulation().cards ?? ['HB2400A001', 'HB2400A002']).map(get),
  isBluetoothOn: () => !desk().bluetoothOff,
  turnBluetooth: (on: boolean) => save({ bluetoothOff: !on }),

  /** Starts a recording, or ends it. */
  pressButton(sn: string) {
    const card = get(sn)
    if (!card.recording) return change(sn, { recording: { name: newName(card), since: Date.now() } })
    const { name, since } = card.recording
    const seconds = Math.min(Math.max(1, Math.round((Date.now() - since) / 1000)), 600)
    change(sn, { recording: undefined, files: [...card.files, { name, seconds }] })
  },

  /** Hears of changes in this tab and in others, until the answer is called. */
  watch(changed: () => void) {
    for (const event of [key, 'storage']) addEventListener(event, changed)
    return () => [key, 'storage'].forEach(event => removeEventListener(event, changed))
  },
}
