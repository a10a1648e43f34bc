/*
 * Stores the codes of a truck's key parts as they are scanned, one record per VIN, and gives them
 * out again. The demo data covers finished trucks; for others the first save creates the record.
 * Saving merges the new codes into the stored ones, so parts can be scanned in several rounds.
 */
import { pickBy } from 'es-toolkit'
import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import * as api from '@/api/marketing/scanVerification'
import { collection } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import { demoCodes } from '@server/core/samples'
import { serve } from '@server/core/serve'
import { saleOrders } from '@server/marketing/contracts/orders'
import { truckModels } from '@server/marketing/dictionaries'

/**
 * The ids are positions in `truckModels`, so inserting a model in the middle shifts the ids after
 * it.
 */
const specs = truckModels.map(({ modelCode, modelName }, index) => ({
  id: index + 1,
  code: modelCode,
  name: modelName,
}))
const specOf = (code: string | null) => specs.find(one => one.code === code)

/** The scanned parts of finished trucks. Trucks in production have none yet. */
const scans = collection<{ vin: string; modelCode: string; codes: api.PartCodes }>('keyParts', () =>
  saleOrders
    .demo(one => Boolean(one.producedAt))
    .map(({ vin = '', modelCode }) => {
      const number = vin.slice(-6)
      const codes = {
        tboxId: `TB${number}`,
        engineCode: `TZ400${number}`,
        frontAxle: `QQ${number}`,
        rearAxle: `HQ${number}`,
      }
      return { vin, modelCode, codes }
    }),
)

export const keyPartsOf = (vin: string | undefined) => scans.where('vin', vin).at(0)

demoCodes('关重件扫码', () => ({
  生产中的车架号: saleOrders.find(one => one.status === '生产中')!.vin!,
  产品编码: specs[0].code,
  'T-BOX': 'TBX1:A|TB880001',
  发动机: 'TZ400:B|TZ400880001',
  '电池T-BOX': 'QQD1:C|DC880001',
  '能源T-BOX': 'SQD4:D|NY880001',
}))

serve(api.getModelList, deliveryStaff, () => ({ data: specs }))

serve(api.getModelInfo, deliveryStaff, ({ vin }) => {
  const known = keyPartsOf(vin)
  if (!known) return {}
  // The T-Box code is stored as `tboxId` but goes out as `tboxCode`; the other codes keep their
  // names.
  const { tboxId, ...codes } = known.codes
  return { ...codes, vinCode: vin, modeId: specOf(known.modelCode)?.id, tboxCode: tboxId }
})

serve(api.saveCarMessage, deliveryStaff, ({ vinCode: vin, modelCode, ...fields }) => {
  const spec = specOf(modelCode)
  // All checks come before the insert, so a refused call leaves no record behind.
  refuseUnless(api.isVin(vin), '车架号格式不正确')
  refuseUnless(spec, '产品编码不存在')
  refuseUnless(!fields.glonass || api.isGlonassCode(fields.glonass), '格洛纳斯终端号应为12位数字')
  // An empty text removes a code. Null stands for a code that nobody has entered.
  const given = pickBy(fields, (code, field) => field in api.keyParts && code !== null)
  const { id, codes } = keyPartsOf(vin) ?? scans.insert({ vin, modelCode: spec.code, codes: {} })
  // `given` comes last and wins over stored codes. Stored "E1" and "F1" with a given "E2" and ""
  // become "E2" alone, because `Boolean` drops the empty text.
  scans.update(id, { modelCode: spec.code, codes: pickBy({ ...codes, ...given }, Boolean) })
  return {}
})
