import { expect, it } from 'vitest'
import { getCommonTime } from './getCommonTime'

it.each(['2026-01-05 08:03:09', '2026-07-31 23:59:00'])('writes %s as the clock on the wall does', text => {
  expect(getCommonTime(new Date(text).getTime())).toBe(text)
})
