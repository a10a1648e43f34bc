/**
 * Tells which kinds of photos an order type asks for, the required ones before the others, and
 * gives the label of a kind. The lists and the labels share their keys, so a kind without a label
 * doesn't compile.
 */
const names = {
  truckNameplates: '车辆铭牌',
  truckFront: '车头照片',
  odometer: '里程表',
  faultParts: '故障部位',
  afterRepair: '完工照片',
  outTrack: '外出轨迹截图',
  breakdownVideos: '故障视频',
  videos: '完工视频',
}
type Kind = keyof typeof names

/** The kinds of photos by the photo code of an order type: the required ones, and the others. */
const tables: Record<string, [Kind[], Kind[]]> = {
  out_repair: [
    ['truckNameplates', 'faultParts'],
    ['afterRepair', 'outTrack', 'breakdownVideos', 'videos'],
  ],
  in_repair: [
    ['truckNameplates', 'faultParts'],
    ['afterRepair', 'breakdownVideos', 'videos'],
  ],
  in_maintenance: [
    ['truckNameplates', 'odometer'],
    ['afterRepair', 'videos'],
  ],
}
const usual: [Kind[], Kind[]] = [
  ['truckNameplates', 'truckFront'],
  ['afterRepair', 'videos'],
]

export function photoKinds(photoCode: string) {
  // An own-property check, so that a code such as `toString` gets the usual kinds rather than an
  // inherited function.
  const [required, others] = Object.hasOwn(tables, photoCode) ? tables[photoCode] : usual
  return [...required, ...others].map(dicCode => ({
    dicCode,
    dicValue: names[dicCode],
    remark: required.includes(dicCode) ? '1' : '0',
  }))
}

/**
 * A code without a label is shown as it is.
 */
export const photoKindName = (code: string) => names[code as Kind] ?? code
