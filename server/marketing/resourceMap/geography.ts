/*
 * Turns region codes into positions and outlines that are computed from a small table of centres.
 * Nothing here is random: the same code and number give the same point, so a marker stays where it
 * is from one request to the next. A position for an unknown province falls back to a fixed point,
 * whereas its outline is refused.
 */
import { range, round } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import { getBoundaries } from '@/api/marketing/customerResourceMap'
import type { Point } from '@/device/location'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'

/** The centres of the demo provinces and cities, in GCJ-02. */
const middles: Record<string, [longitude: number, latitude: number]> = {
  13: [116.2, 38.9],
  32: [119.6, 32.9],
  33: [120.4, 29.3],
  35: [118, 26],
  44: [113.6, 23.4],
  45: [108.7, 23.7],
  1301: [114.51, 38.04],
  1302: [118.18, 39.63],
  1304: [114.54, 36.63],
  3201: [118.8, 32.06],
  3202: [120.31, 31.49],
  3203: [117.28, 34.2],
  3204: [119.97, 31.81],
  3205: [120.58, 31.3],
  3206: [120.89, 31.98],
  3207: [119.22, 34.6],
  3208: [119.11, 33.55],
  3209: [120.16, 33.35],
  3210: [119.41, 32.39],
  3211: [119.42, 32.19],
  3212: [119.92, 32.46],
  3213: [118.28, 33.96],
  3301: [120.15, 30.25],
  3302: [121.6, 29.87],
  3303: [120.66, 28],
  3304: [120.76, 30.75],
  3305: [120.09, 30.89],
  3306: [120.58, 30],
  3307: [119.65, 29.08],
  3308: [118.86, 28.97],
  3309: [122.15, 30.03],
  3310: [121.42, 28.66],
  3311: [119.92, 28.47],
  4401: [113.33, 23.13],
  4403: [114.06, 22.6],
  4406: [113.12, 23.02],
  4501: [108.37, 22.82],
  4502: [109.42, 24.33],
}

/** The nth of many points scattered around a centre, at most so many degrees away. */
export function scattered({ longitude, latitude }: Point, nth: number, degrees: number): Point {
  // The factor lies from 0.3 up to just under 1 for an nth of 0 or more, which keeps points off
  // the very centre and within the limit. For nth = 2 and 0.2 degrees: 1.236 % 0.7 = 0.536, so the
  // reach is 0.836 * 0.2 = 0.1672.
  const reach = degrees * (0.3 + ((nth * 0.618) % 0.7))
  return {
    longitude: round(longitude + reach * Math.cos(nth * 2.4), 6),
    latitude: round(latitude + reach * Math.sin(nth * 2.4), 6),
  }
}

/**
 * The centre of a city or province. A city that isn't listed lies somewhere in its province. Undefined for an unknown
 * province.
 */
function middleOf(code: string): Point | undefined {
  if (Object.hasOwn(middles, code)) return { longitude: middles[code][0], latitude: middles[code][1] }
  // Only four digits lead to a second call, and that one passes two, so the recursion ends after
  // one step.
  const province = /^\d{4}$/.test(code) ? middleOf(code.slice(0, 2)) : undefined
  // The code itself serves as nth, which gives an unlisted city a fixed place. 4420 lies 0.828
  // degrees from the centre of 44.
  return province && scattered(province, Number(code), 1.8)
}

/** An invented position in a city. */
export const somewhereIn = (cityCode: string, nth: number) =>
  scattered(middleOf(cityCode) ?? { longitude: 116.4, latitude: 39.9 }, nth, 0.2)

serve(getBoundaries, salesForce, ({ code }) => {
  const middle = middleOf(code)
  refuseUnless(middle, '暂无该地区的边界')
  const radius = code.length > 2 ? 0.36 : 2.9
  // The ring must end on its first point. Step 0 is repeated rather than step 24 used, because the
  // wobble below differs between the two and would leave a gap.
  const ring = [...range(24), 0].map(step => {
    const angle = (step * Math.PI) / 12
    // The reach varies by at most 8% around the radius, and the code shifts the wave so that
    // outlines differ between regions.
    const reach = radius * (1 + 0.08 * Math.sin(step * 2.1 + Number(code)))
    return [middle.longitude + reach * Math.cos(angle), middle.latitude + reach * Math.sin(angle) * 0.9]
  })
  return {
    features: [
      {
        geometry: { type: 'Polygon', coordinates: [ring] },
        properties: { center: [middle.longitude, middle.latitude] },
      },
    ],
  }
})
