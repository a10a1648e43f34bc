import { expect, it, vi } from 'vitest'
import { ownerOf } from './idCard'

it.each([
  ['2025-01-01', { gender: '男', age: 35 }],
  ['2024-12-31', { gender: '男', age: 34 }],
])('reads gender and age from an identity number on %s', (today, owner) => {
  vi.useFakeTimers({ now: new Date(`${today}T12:00`) })
  expect(ownerOf('330106199001011234')).toEqual(owner)
  for (const other of ['', 'E12345678', '1103700123456'])
    expect(ownerOf(other)).toEqual({ gender: '', age: '' })
})
