/*
 * Tests locating from the measured point to the finished address, with the phone, the browser and
 * the map service simulated. The cases cover both coordinate systems, the reading of region names,
 * the different failures, and the time limits. Most replace the map service's answer through
 * `serviceAnswers` and look at the result, the toast or the request sent. Those about waiting use
 * a fake clock.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { onUse } from '@/device/permissions'
import { simulate } from '@/device/platform'
import { storage } from '@/device/storage'
import { shownLoadings, shownToast } from '@/runtime/feedback'
import { cast } from '@server/core/cast'
import { backend, person } from '@server/testing'
import { currentAddress, getGcj02Location, getLocation, locateWithin } from './location'
import { placeAt, placeOfPoi } from './regeo'

const shanghai = { longitude: 121.47, latitude: 31.23 }

beforeEach(() => {
  const { session } = person(cast.salesperson)
  storage.set('Token', session.access_token)
  simulate({ position: shanghai })
})

/** Sets the map service's answer. */
function serviceAnswers(body: unknown, status = 200) {
  const sent = vi.spyOn(backend, 'request')
  // Builds a new `Response` for each request, because a body can be read only once.
  return sent.mockImplementation(async () => new Response(JSON.stringify(body), { status }))
}

/**
 * The names are `unknown` so that cases can pass `[]` where a name is missing.
 */
const regeocode = (province: unknown, city: unknown, district: unknown, formatted_address: unknown) => ({
  status: '1',
  infocode: '10000',
  regeocode: { formatted_address, addressComponent: { country: '中国', province, city, district } },
})

describe('the position with its address', () => {
  it('stays in WGS-84; on a developer’s desk the address is the test point’s', async () => {
    // Without a simulated position, the browser's geolocation is used, which is replaced below.
    simulate({ position: undefined })
    const getCurrentPosition = (found: (answer: object) => void) => found({ coords: shanghai })
    vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue({ getCurrentPosition } as never)
    const sent = vi.spyOn(backend, 'request')
    // The coordinates stay those of Shanghai while the address is in Beijing: the test point
    // replaces the position for the lookup only.
    expect(await getLocation()).toEqual({
      code: 200,
      message: '解析地址编码成功',
      data: {
        ...shanghai,
        country: '中国',
        province: '11',
        provinceName: '北京市',
        city: '1101',
        cityName: '市辖区',
        area: '110101',
        areaName: '东城区',
        address: '东华门街道东长安街1号',
        cityValue: '北京市 市辖区 东城区',
      },
    })
    expect(sent.mock.lastCall?.[1]?.body).toBe('{"location":"116.397428,39.90923"}')
  })

  // Each row gives province, city, district and full address, then the expected names, code and
  // short address. A missing city is filled in from the district, so 黄浦区 yields 市辖区 but 云阳县 yields
  // 县. Names that the table lacks are kept, with an empty code.
  const places = [
    [
      '江苏省',
      '南京市',
      '玄武区',
      '江苏省南京市玄武区中山路18号',
      '江苏省 南京市 玄武区',
      '320102',
      '中山路18号',
    ],
    ['上海市', [], '黄浦区', '上海市黄浦区人民大道200号', '上海市 市辖区 黄浦区', '310101', '人民大道200号'],
    ['重庆市', [], '云阳县', '重庆市云阳县滨江大道88号', '重庆市 县 云阳县', '500235', '滨江大道88号'],
    [
      '湖北省',
      [],
      '仙桃市',
      '湖北省仙桃市沔阳大道',
      '湖北省 省直辖县级行政区划 仙桃市',
      '429004',
      '沔阳大道',
    ],
    ['新疆维吾尔自治区', '', '新城', '', '新疆维吾尔自治区 自治区直辖县级行政区划 石河子市', '659001', ''],
    ['某省', '某市', '某区', '某省某市某区一号', '某省 某市 某区', '', '一号'],
    [[], [], [], '一号公路', '省直辖县级行政区划', '', '一号公路'],
  ]
  it.each(places)('reads %s %s %s', async (province, city, district, full, cityValue, area, address) => {
    // `serviceAnswers` encodes the body once more, so the answer is a JSON string that itself
    // holds JSON. Other cases send a plain object, and both forms have to be read.
    serviceAnswers(JSON.stringify(regeocode(province, city, district, full)))
    expect(await getLocation()).toMatchObject({ code: 200, data: { cityValue, area, address } })
  })

  it('names the town in a city without districts, also of a place that was searched for', async () => {
    const answer = regeocode('广东省', '东莞市', [], '广东省东莞市南城街道元美路8号')
    Object.assign(answer.regeocode.addressComponent, { township: '南城街道' })
    serviceAnswers(answer)
    const town = { area: '441903', cityValue: '广东省 东莞市 南城街道' }
    expect(await getLocation()).toMatchObject({ data: { ...town, address: '元美路8号' } })
    // The district repeats the city's name, so the town can only come from looking up the
    // coordinates.
    const names = { pname: '广东省', cityname: '东莞市', adname: '东莞市' }
    const found = { ...names, id: '1', name: '会展中心', address: '元美路8号', location: '113.75,23.02' }
    vi.spyOn(backend, 'request').mockImplementation(async () => {
      // Checked inside the request, since the loading sign has to be visible while the lookup
      // runs.
      expect(shownLoadings).toMatchObject([{ title: '加载中' }])
      return Response.json(answer)
    })
    expect(await placeOfPoi(found)).toMatchObject(town)
  })

  it('takes the first district of the city for one that the table lacks, and says so', async () => {
    const answer = regeocode('江苏省', '南京市', '新设区', '江苏省南京市新设区')
    serviceAnswers(answer)
    // The code is still 200. Only the message tells that 玄武区, 320102, is a substitute for the
    // unknown district.
    expect(await getLocation()).toMatchObject({
      message: '解析地址编码失败',
      data: { area: '320102', areaName: '玄武区' },
    })
    // For a place chosen on a map, the user enters the district.
    expect(await placeAt(answer.regeocode as never)).toMatchObject({ city: '3201', area: '', areaName: '' })
  })

  // A failed call still hands over the measured coordinates, whereas an answer that refuses gives
  // only a text in `data`. The quota is recognised by its `infocode` together with status 0.
  it.each([
    ['a failed call', {}, 500, { message: '位置接口获取数据失败', data: shanghai }],
    ['the day’s quota', { infocode: '10044', status: '0' }, 200, { data: '高德次数超限，请手动选择' }],
    ['another refusal', { infocode: '10001', status: '0' }, 200, { data: '定位失败' }],
    ['no JSON', 'busy', 200, { data: '定位失败' }],
  ])('answers 404 after %s', async (_, body, status, answer) => {
    serviceAnswers(body, status)
    expect(await getLocation()).toMatchObject({ code: 404, ...answer })
    const isQuota = answer.data === '高德次数超限，请手动选择'
    // Only the quota shows a toast. The other failures leave it to the page to tell the user.
    expect(shownToast.value?.message).toBe(isQuota ? '高德逆地理编码次数超限，请手动选择地址' : undefined)
  })

  it('answers 404 with the phone’s own failure', async () => {
    simulate({ position: 'refused' })
    const message = expect.stringContaining('请到系统设置中开启')
    // A refused permission fills `message` as well as `errMsg`, so pages can show the reason.
    expect(await getLocation()).toEqual({ code: 404, data: '定位失败', errMsg: message, message })
  })
})

describe('the position on a Chinese map', () => {
  it('is in GCJ-02, with the address there', async () => {
    // The conversion moves the point from 121.47, 31.23 to about 121.4745, 31.2281. Three digits
    // of precision are enough to tell the two systems apart.
    expect(await getGcj02Location()).toMatchObject({
      code: 200,
      data: {
        longitude: expect.closeTo(121.4745, 3),
        latitude: expect.closeTo(31.2281, 3),
        cityValue: '上海市 市辖区 黄浦区',
      },
    })
  })

  it('has no code when the phone refuses, and 404 at once when the map service fails', async () => {
    serviceAnswers({}, 500)
    expect(await getGcj02Location()).toMatchObject({ code: 404, message: '位置获取失败，请联系管理员' })
    simulate({ position: 'refused' })
    const message = expect.stringContaining('请到系统设置中开启')
    // `toEqual` makes sure that no `code` is set here, unlike in `getLocation`, which answers 404.
    expect(await getGcj02Location()).toEqual({ errMsg: message, message })
  })

  // Both cases leave a promise that doesn't settle, so only the 20 s limit ends them. With a
  // province alone there are fewer than two names, and the toast appears long before the answer.
  it.each([
    ['the phone never answers', 'lost' as const, undefined],
    ['the address names no district', shanghai, '地址获取失败'],
  ])('answers after 20 s when %s', async (_, position, message) => {
    vi.useFakeTimers()
    simulate({ position })
    serviceAnswers(regeocode('上海市', [], [], '上海市'))
    const answered = vi.fn()
    void getGcj02Location().then(answered)
    await vi.advanceTimersByTimeAsync(1_000)
    expect(shownToast.value?.message).toBe(message)
    // Makes 19 s in all, just short of the limit.
    await vi.advanceTimersByTimeAsync(18_000)
    expect(answered).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1_000)
    expect(answered).toHaveBeenCalledWith(expect.objectContaining({ code: 404, errMsg: '网络请求超时' }))
  })
})

it('is asked for once only for the photos of somebody who refuses it', async () => {
  const asked = vi.fn()
  onUse('ACCESS_FINE_LOCATION', asked)
  simulate({ position: 'refused' })
  // The calls run one after the other: the first asks and is refused, and the second sees that and
  // returns "" without asking.
  expect([await currentAddress(), await currentAddress()]).toEqual(['', ''])
  expect(asked).toHaveBeenCalledOnce()
  // Once locating is allowed, the earlier refusal no longer matters.
  simulate({ position: shanghai })
  expect(await currentAddress()).toContain('上海市')
})

it('is a rough one under a roof, in time for a step that goes on after eight seconds', async () => {
  vi.useFakeTimers()
  simulate({ position: undefined })
  type Measure = (found: (answer: object) => void, fail: (why: object) => void, how: PositionOptions) => void
  const getCurrentPosition: Measure = (found, fail, { enableHighAccuracy, timeout }) =>
    enableHighAccuracy ? setTimeout(() => fail({ code: 3 }), timeout) : found({ coords: shanghai })
  vi.spyOn(navigator, 'geolocation', 'get').mockReturnValue({ getCurrentPosition } as never)
  const take = vi.fn()
  // `locateWithin` passes an `onPosition`, which makes the source settle for a rough position
  // after 6 s. So `take` has it by 7 s, within the limit of 8 s.
  void locateWithin(8_000, take, { source: getGcj02Location })
  await vi.advanceTimersByTimeAsync(7_000)
  expect(take).toHaveBeenCalledWith(expect.objectContaining({ longitude: expect.closeTo(121.4745, 3) }))
})
