import { mapValues } from 'es-toolkit'
import type { Page, Paging } from '@/api/operation'
import { dial } from '@/device/phone'
import { platform } from '@/device/platform'
import { copyText } from '@/utils/copyText'

/** A part of a line. With `tap` it is underlined. */
interface Piece {
  text: string | number | undefined
  tap?: () => unknown
}

/** A card of a panel: its lines by their labels, and others that have none. */
export interface Entry {
  title?: Piece
  badge?: string
  plain?: Piece[][]
  lines?: Record<string, Piece[]>
}

/** A panel over the map: a list, page by page, or a single card. */
export interface Panel {
  title: string | ((total: number) => string)
  isList?: true
  load(page: Paging): Promise<Page<Entry>>
}

const makePhoneCall = (phone: string) => (platform() === 'ios' ? copyText(phone) : dial(phone))
export const phonePiece = (phone?: string): Piece[] => [
  phone ? { text: phone, tap: () => makePhoneCall(phone) } : { text: '-' },
]

/** Cuts a text at its mobile numbers, which a tap calls, or copies on iPhones. */
export const handleSpecialist = (text = '') =>
  text
    .split(/（?(1[3-9]\d{9})）?/)
    .flatMap((piece, index) => (index % 2 ? phonePiece(piece) : piece ? [{ text: piece }] : []))

export const linesOf = (lines: Record<string, Piece['text'] | Piece[]>) =>
  mapValues(lines, line => (Array.isArray(line) ? line : [{ text: line }]))
