import { isGlonassCode, isVin, type KeyPart, type KeyPartRecord } from '@/api/marketing/scanVerification'

export type ScannedField = 'vinCode' | 'modelCode' | KeyPart

/** The texts that the first of a T-box code's three segments must contain. */
const tboxMarkers: Partial<Record<ScannedField, string>> = {
  tboxId: '',
  batteryTboxCode: 'QQD1',
  energyTboxCode: 'SQD4',
}

/** The value for a field in a scanned text. Undefined if the code is of another kind. */
export function readCode(field: ScannedField, scanned: string) {
  const text = scanned.replaceAll('\n', '').replace(':', '|').toUpperCase()
  const segments = text.split('|')
  if (field === 'vinCode') return isVin(text) ? text : undefined
  if (field === 'engineCode' && segments.length > 1) return segments[2] ?? ''
  if (field === 'engineCode' && text.length === 27) return text.slice(1, 12)
  const marker = tboxMarkers[field]
  if (marker === undefined) return text
  if (segments.length !== 3) return segments[0]
  return segments[0].includes(marker) ? segments[2] : undefined
}

const malformed = '格式不符合要求，请重新扫描/输入'

export const faultsOf = ({
  vinCode,
  modelCode,
  modelCodeTitle,
  glonass,
}: KeyPartRecord): Partial<Record<keyof KeyPartRecord, string>> => ({
  ...(!isVin(vinCode) && { vinCode: vinCode ? malformed : '车架号不能为空' }),
  ...(!modelCode && { modelCode: '产品编码不能为空' }),
  ...(!modelCodeTitle && { modelCodeTitle: '产品规格不能为空' }),
  ...(glonass && !isGlonassCode(glonass) && { glonass: malformed }),
})
