import { expect, test } from 'vitest'
import { addressOf, newLocation, reloaded } from './residentLocations'

const place = (pname: string, cityname: string, adname: string) => ({
  id: 'B1',
  name: '恒远物流园',
  address: '港城大道88号',
  location: '121.47,31.23',
  pname,
  cityname,
  adname,
})

test.each([
  [place('浙江省', '宁波市', '北仑区'), ['33', '3302', '330206']],
  [place('上海市', '上海市', '浦东新区'), ['31', '3101', '310115']],
  // A county, which is not in the municipality's first entry.
  [place('重庆市', '重庆市', '云阳县'), ['50', '5002', '500235']],
  // One that the table lacks: neither the former address's district nor another one of the city.
  [place('浙江省', '宁波市', '高新区'), ['33', '3302', '']],
])('finds the regions of %o', async (found, codes) => {
  const { province, city, area, ...rest } = await addressOf(found)
  expect([province, city, area]).toEqual(codes)
  expect(rest).toMatchObject({ longitude: '121.47', latitude: '31.23', address: '港城大道88号' })
})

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
