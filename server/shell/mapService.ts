/*
 * Answers address and place queries from one fixed table of streets, so nothing here changes after
 * loading. A position is turned into an address by taking the nearest row. Each row is also spread
 * into several invented places when the module loads, so the table and the sight names must stand
 * above that step. Both searches filter those places by words, sort them and then cut the list to
 * 20.
 */
import { areaList } from '@vant/area-data'
import { sortBy } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import { getPositionRegeo as getPositionRegeoAbroad } from '@/api/gcustomer/crm'
import { getPositionRegeo, mapCodes, type PlacesAnswer, type Poi, type RegeoAnswer } from '@/api/mapService'
import { route, serve } from '@server/core/serve'

/** A known street, which stands for all places around it. Municipalities have no city, as at the real service. */
type KnownPlace = [
  longitude: number,
  latitude: number,
  country: string,
  province: string,
  city: string,
  district: string,
  street: string,
]

/**
 * Longitude comes first, as in the location strings. A row's index becomes part of its places'
 * ids, so inserting a row in the middle changes the ids after it. An empty city or district is
 * allowed, but not an empty province, which is the last fallback for a place's name.
 */
const knownPlaces: KnownPlace[] = [
  [116.4, 39.91, '中国', '北京市', '', '东城区', '东华门街道东长安街1号'],
  [117.2, 39.13, '中国', '天津市', '', '和平区', '小白楼街道南京路66号'],
  [121.47, 31.23, '中国', '上海市', '', '黄浦区', '南京东路街道人民大道200号'],
  [106.58, 29.56, '中国', '重庆市', '', '渝中区', '大溪沟街道人民路232号'],
  [108.7, 30.93, '中国', '重庆市', '', '云阳县', '双江街道滨江大道88号'],
  [114.48, 38.03, '中国', '河北省', '石家庄市', '长安区', '建北街道中山东路216号'],
  [112.55, 37.87, '中国', '山西省', '太原市', '迎泽区', '迎泽街道迎泽大街229号'],
  [111.67, 40.82, '中国', '内蒙古自治区', '呼和浩特市', '新城区', '中山东路街道新华大街1号'],
  [123.43, 41.8, '中国', '辽宁省', '沈阳市', '沈河区', '北站路街道青年大街110号'],
  [125.32, 43.88, '中国', '吉林省', '长春市', '朝阳区', '南湖街道人民大街5600号'],
  [126.63, 45.75, '中国', '黑龙江省', '哈尔滨市', '南岗区', '花园街道东大直街305号'],
  [118.78, 32.05, '中国', '江苏省', '南京市', '玄武区', '新街口街道中山路18号'],
  [120.15, 30.27, '中国', '浙江省', '杭州市', '西湖区', '北山街道环城西路20号'],
  [117.28, 31.86, '中国', '安徽省', '合肥市', '庐阳区', '三孝口街道长江中路57号'],
  [119.3, 26.08, '中国', '福建省', '福州市', '鼓楼区', '东街街道五四路75号'],
  [115.89, 28.68, '中国', '江西省', '南昌市', '东湖区', '八一桥街道阳明路190号'],
  [117.0, 36.65, '中国', '山东省', '济南市', '历下区', '泉城路街道泉城路180号'],
  [113.65, 34.76, '中国', '河南省', '郑州市', '金水区', '经八路街道花园路59号'],
  [114.3, 30.6, '中国', '湖北省', '武汉市', '江汉区', '民权街道沿江大道138号'],
  [113.45, 30.36, '中国', '湖北省', '', '仙桃市', '沙嘴街道沔阳大道62号'],
  [112.97, 28.2, '中国', '湖南省', '长沙市', '芙蓉区', '朝阳街道五一大道389号'],
  [113.27, 23.13, '中国', '广东省', '广州市', '越秀区', '北京街道中山五路219号'],
  [108.33, 22.82, '中国', '广西壮族自治区', '南宁市', '青秀区', '新竹街道民族大道100号'],
  [110.33, 20.03, '中国', '海南省', '海口市', '龙华区', '金贸街道国贸路49号'],
  [104.07, 30.67, '中国', '四川省', '成都市', '青羊区', '草市街街道人民中路16号'],
  [106.71, 26.57, '中国', '贵州省', '贵阳市', '云岩区', '大营路街道中华北路242号'],
  [102.71, 25.04, '中国', '云南省', '昆明市', '五华区', '华山街道人民中路18号'],
  [91.11, 29.66, '中国', '西藏自治区', '拉萨市', '城关区', '八廓街道北京中路36号'],
  [108.95, 34.27, '中国', '陕西省', '西安市', '新城区', '西一路街道解放路103号'],
  [103.82, 36.06, '中国', '甘肃省', '兰州市', '城关区', '张掖路街道中央广场1号'],
  [101.78, 36.62, '中国', '青海省', '西宁市', '城中区', '人民街街道西大街12号'],
  [106.27, 38.47, '中国', '宁夏回族自治区', '银川市', '兴庆区', '解放西街街道解放西街2号'],
  [87.62, 43.82, '中国', '新疆维吾尔自治区', '乌鲁木齐市', '天山区', '解放北路街道中山路462号'],
  [76.93, 43.25, '哈萨克斯坦', '阿拉木图', '阿拉木图', '', '阿拜大街52号'],
  [37.62, 55.75, '俄罗斯', '莫斯科', '莫斯科', '', '特维尔大街7号'],
  [105.85, 21.03, '越南', '河内', '河内', '', '陈兴道街18号'],
  [100.5, 13.75, '泰国', '曼谷', '曼谷', '', '拉玛四世路946号'],
  [106.83, -6.18, '印度尼西亚', '雅加达', '雅加达', '', '苏迪曼大街25号'],
  [46.68, 24.69, '沙特阿拉伯', '利雅得', '利雅得', '', '法赫德国王路12号'],
  [3.38, 6.45, '尼日利亚', '拉各斯州', '拉各斯', '', '海滨路35号'],
  [28.04, -26.2, '南非', '豪登省', '约翰内斯堡', '', '主街44号'],
  [-99.13, 19.43, '墨西哥', '墨西哥城', '墨西哥城', '', '改革大道222号'],
  [-77.04, -12.05, '秘鲁', '利马省', '', '', '阿雷基帕大街120号'],
]

/** How far the next known street may be, in degrees of latitude. Beyond lies open sea. */
const farthest = 15

/**
 * Gives undefined when the closest row is 15 degrees away or more, so callers must expect no
 * street.
 */
function nearestStreet(longitude: number, latitude: number) {
  // A degree of longitude shrinks towards the poles. At latitude 60 the cosine is 0.5, so 10
  // degrees eastwards count as 5. Without this, northern places to the east or west would seem too
  // far away.
  const narrowing = Math.cos((latitude * Math.PI) / 180)
  // The distances keep the order of the table, because the index of the smallest one is used to
  // find its row.
  const distances = knownPlaces.map(([x, y]) => Math.hypot((x - longitude) * narrowing, y - latitude))
  const closest = Math.min(...distances)
  return closest < farthest ? knownPlaces[distances.indexOf(closest)] : undefined
}

/**
 * District names repeat across the country: the table has 新城区 in both 内蒙古自治区 and 陕西省. The first
 * two digits of a district's code name its province, so 150102 leads to 150000 and only fits the
 * former. The city isn't compared. Foreign rows have no district and get undefined.
 */
function districtCode(province?: string, district?: string) {
  const { province_list: provinces, county_list: districts } = areaList
  return Object.keys(districts).find(
    code => districts[code] === district && provinces[`${code.slice(0, 2)}0000`] === province,
  )
}

/** The address at a position, as the map service that the company's servers ask would answer. */
export function regeocode(location: string): RegeoAnswer {
  const [longitude, latitude] = location.split(',').map(Number)
  // The sum is NaN if either part is, so one test covers both numbers, and also a missing
  // latitude.
  if (!location.includes(',') || Number.isNaN(longitude + latitude)) {
    // Bad input is an ordinary answer with status 0, not a refusal, so the caller has to check the
    // status.
    return { status: '0', infocode: '20000', info: 'INVALID_PARAMS' }
  }
  // Drops the two coordinates. At sea the fallback list leaves all five names undefined.
  const [country, province, city, district, street] =
    (nearestStreet(longitude, latitude)?.slice(2) as string[]) ?? []
  // The service sends an empty list for a missing text.
  const nameOrNothing = (name?: string) => name || ([] as [])
  // Open sea still counts as success: joining undefined names gives an empty text, which becomes
  // an empty list like the other fields. For 116.4,39.91 the address is 北京市东城区东华门街道东长安街1号, without
  // the country, and the city is an empty list.
  return {
    status: '1',
    infocode: mapCodes.ok,
    info: 'OK',
    regeocode: {
      formatted_address: nameOrNothing(
        [country === '中国' ? '' : country, province, city, district, street].join(''),
      ),
      addressComponent: {
        country: nameOrNothing(country),
        province: nameOrNothing(province),
        city: nameOrNothing(city),
        district: nameOrNothing(district),
        adcode: nameOrNothing(districtCode(province, district)),
      },
    },
  }
}

serve(getPositionRegeo, signedIn, ({ location }) => regeocode(location))
serve(getPositionRegeoAbroad, signedIn, ({ location }) => regeocode(location))

/** The names of the places around a known street. */
const sights = ['物流园', '停车场', '充换电站', '产业园', '汽车城']

/**
 * The second place of the first row, for example, is 东城停车场 at 东华门街道东长安街38号 (12 + 26), located at
 * 116.406000,39.914000. A row without a district is named after its city, or else its province.
 */
const pois = knownPlaces.flatMap(([longitude, latitude, country, province, city, district, street], place) =>
  sights.map((sight, nth): Poi => ({
    id: `poi-${place}-${nth}`,
    name: (district || city || province).replace(/[区县市]$/, '') + sight,
    address: street.replace(/\d+号$/, `${12 + nth * 26}号`),
    location: `${(longitude + nth * 0.006).toFixed(6)},${(latitude + nth * 0.004).toFixed(6)}`,
    country,
    pname: province,
    // A municipality is its own city, as at the real service.
    cityname: city || province,
    adname: district,
  })),
)

/**
 * Measured in plain degrees and used only to rank places, so the result isn't a length to show
 * anybody.
 */
const distance = (one: string, other: string) => {
  const [[x, y], [otherX, otherY]] = [one, other].map(point => point.split(',').map(Number))
  return Math.hypot(x - otherX, y - otherY)
}

/** Places with these words in their name or address, and places in a region that the words name. */
const placesNamed = (words: string) =>
  pois.filter(({ name, address, country, pname, cityname, adname }) => {
    // Empty names must go, since every text includes the empty one and the second test below would
    // then accept any words.
    const regions = [country === '中国' ? '' : country!, pname, cityname, adname].filter(Boolean)
    // The words 杭州 are found inside the joined text. The words 杭州市西湖区停车场 aren't, but they contain
    // the region 杭州市, so all places there match. Empty words match everything.
    return [...regions, name, address].join('').includes(words) || regions.some(one => words.includes(one))
  })

/**
 * Goes from a city's name to the first two digits of its code and on to the province: 杭州市 is
 * 330100, so 330000 gives 浙江省. An unknown city gives undefined.
 */
function provinceOf(city: string) {
  const { province_list: provinces, city_list: cities } = areaList
  const code = Object.keys(cities).find(one => cities[one] === city)
  return code && provinces[`${code.slice(0, 2)}0000`]
}

/** Only one or two cities of a province are known, which stand for the others. */
route('get', 'mapPlaces', http => {
  const { keywords = '', city = '' } = http.req.query()
  const found = placesNamed(keywords.trim()).filter(one => one.country === '中国')
  const province = provinceOf(city)
  // False sorts before true, so the city's own places come first, then those of its province, then
  // the rest. For 宁波市, which has no row, the places in 杭州市 lead.
  const sorted = sortBy(found, [one => one.cityname !== city, one => one.pname !== province])
  return http.json({ pois: sorted.slice(0, 20) } satisfies PlacesAnswer)
})

route('get', 'mapNearby', http => {
  const { keywords = '', location = '' } = http.req.query()
  // Places abroad stay in, and no radius applies: far places merely come last. Sorting has to
  // precede the cut, or near places could be lost.
  const found = sortBy(placesNamed(keywords.trim()), [one => distance(one.location, location)])
  return http.json({ pois: found.slice(0, 20) } satisfies PlacesAnswer)
})
