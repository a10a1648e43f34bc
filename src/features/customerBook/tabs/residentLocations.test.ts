import { expect, test } from 'vitest'
import { newLocation, reloaded } from './residentLocations'

test('keeps what is being changed when the locations are loaded again', () => {
  const at = (address: string, id?: number) => ({ ...newLocation(), id, address })
  const cards = [
    { location: at('typed', 1), isOpen: true },
    { location: at('old', 2), isOpen: false },
    { location: at('new'), isOpen: true },
    { location: at('given up'), isOpen: false },
    { location: at('sent, and its answer lost'), isOpen: true },
    { location: at('deleted by a colleague', 4), isOpen: true },
    { location: at('deleted', 5), isOpen: false },
  ]
  const stored = [at('stored', 1), at('stored', 2), at('sent, and its answer lost', 3)]
  const now = reloaded(cards, stored)
  expect(now.map(({ location }) => location.address)).toEqual([
    'typed',
    'stored',
    stored[2].address,
    'new',
    'deleted by a colleague',
  ])
  expect(now[0]).toBe(cards[0])
})
