import { randomInt } from 'node:crypto'
import { anybody } from '@/api/audience'
import { getVerifyPicture } from '@/api/login'
import { developmentRoute } from '@server/core/development'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { shortLived } from '@server/core/shortLived'
import { drawPuzzle, height, pieceSize, width } from './puzzlePicture'

/** The app draws the piece this much lower than `y`. */
const drop = 15
/** By how many pixels a finger may miss the gap. */
const tolerance = 5

/** The left edge of each phone number's gap. */
const gaps = shortLived<number>('slidePuzzles', 5)

serve(getVerifyPicture, anybody, ({ username }) => {
  const left = randomInt(90, width - pieceSize - 10)
  const top = randomInt(drop, height - pieceSize)
  gaps.put(username, left)
  return { sliderVerifyDto: { ...drawPuzzle(left, top), y: top - drop } }
})

/** Refuses a piece that was left in the wrong place. Each puzzle can be answered once. */
export function checkPuzzle(phone: string, answer: unknown) {
  const left = gaps.take(phone)
  refuseUnless(left !== undefined && Math.abs(Number(answer) - left) <= tolerance, '滑块验证未通过，请重试')
}

/** Where the piece belongs, for tests that slide it. */
developmentRoute('puzzle', http => http.json({ left: gaps.get(http.req.query('phone') ?? '') }))
