import { computed } from 'vue'
import { asDictItem, getDictList, type DmsDictEntry } from '@/api/dictionary'
import type { TruckDispatchInfo } from '@/api/marketing/outScanCode'
import { nativePlugin } from '@/device/nativePlugin'
import { reasonOf } from '@/device/permissions'
import { platform } from '@/device/platform'
import { scanCode } from '@/device/scanner'
import { stored } from '@/device/storage'
import { handOver } from '@/kit/page/handOver'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { readRecord } from '@/utils/json'

export const lookedUpTruck = handOver<TruckDispatchInfo>('outScanCodeData')

/** A scanned text as it shows, cut after 25 characters. */
export const shortened = (text: string) => (text.length > 25 ? `${text.slice(0, 25)}...` : text)

/** The dispatch types, which are loaded once, and then stay on the phone. */
export function useDispatchTypes(key: 'truck_dispatch_type' | 'truckDispatchTypeArr') {
  const cache = stored<DmsDictEntry[]>(key)
  async function load() {
    if (!cache.get()?.length) cache.set(await getDictList({ dictCode: 'truck_dispatch_type' }))
    return cache.get()
  }
  const types = useRecord(load, { failed: '获取出门车辆类型失败' })
  return computed(() =>
    (types.data ?? []).map(entry => ({ ...asDictItem(entry), dicCode: Number(entry.dictValue) })),
  )
}

/** Scans with the phone's own module. Undefined if the phone has none. */
async function scanNatively() {
  const options = { scanType: ['qrCode', 'barCode'], hideAlbum: false, torch: true }
  const answer = await nativePlugin('Mpaas-Scan-Module')
    .call('mpaasScan', JSON.stringify(options))
    .catch(() => '')
  return answer ? readRecord<Record<'resp_code' | 'resp_result' | 'resp_message', string>>(answer) : undefined
}

/** Scans the code on a nameplate. Undefined if nothing was scanned. */
export async function scanNameplate() {
  const failure = '扫码失败，请重试或手动输入车架号'
  const answer = platform() === 'ios' ? undefined : await scanNatively()
  if (!answer) return scanCode().catch(error => toast(reasonOf(error, failure)))
  return String(answer.resp_code) === '1000' ? answer.resp_result : toast(answer.resp_message || failure)
}
