/*
 * Pins the wording of chat times in Chinese and English, and the rule for which messages carry a
 * time, against a clock stopped at ten in the morning.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { setLanguage } from '@/locale'
import { caculateTimeago, timeStampShow } from './chatTimes'

// Times without a zone are read as local, here and in the cases, so the results hold in any time
// zone.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-08-05T10:00') }))

it.each([
  ['2026-08-05T10:00:30', '现在', 'now'], // the other clock is ahead
  ['2026-08-05T09:55', '5分钟前', '5 minutes ago'],
  ['2026-08-05T00:30', '9小时前', '9 hours ago'],
  ['2026-08-04T23:59', '昨天', 'yesterday'],
  ['2026-07-30T12:00', '6天前', '6 days ago'],
  ['2026-07-29T12:00', '7月29日', 'Jul 29'],
  ['2025-12-31T12:00', '2025年12月31日', 'Dec 31, 2025'],
])('tells how long ago %s was', async (time, chinese, english) => {
  expect(caculateTimeago(new Date(time).getTime())).toBe(chinese)
  await setLanguage('en')
  expect(caculateTimeago(new Date(time).getTime())).toBe(english)
})

it('says when people wrote, after each pause', () => {
  // These times are in seconds, while `caculateTimeago` takes milliseconds.
  const at = (time: string) => ({ clientTime: new Date(time).getTime() / 1000 })
  const messages = [at('2026-08-04T18:00'), at('2026-08-04T18:04:59'), at('2026-08-05T09:05')]
  const tips = messages.map((_, index) => timeStampShow(messages, index, 'clientTime'))
  // The second message follows after 299 seconds, one short of the pause of 300, so it has no
  // time.
  expect(tips).toEqual(['昨天 18:00', '', '09:05'])
})
