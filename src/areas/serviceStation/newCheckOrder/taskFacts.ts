/*
 * Turns a check task into label and text pairs, with the coded values looked up in dictionaries.
 * One call of `useTaskFacts` loads the dictionaries for a side; the functions it returns read
 * `dictionaries.value` at each call, so they use whatever has been loaded by then.
 */
import { stationSource } from '@/api/dictionary'
import { checkCategories, isOutbound, type CheckTask } from '@/api/serviceStation/checkOrder'
import { useDictionaries } from '@/services/dictionaries'
import { dictText } from '@/utils/dictionary'
import { isXunJian, type Side } from './const'

/** The texts about a task, in a list and on its own page. */
export function useTaskFacts(side: Side) {
  const dictionaries = useDictionaries(
    stationSource,
    ['check_busi_type', 'check_power_type'],
    '获取字典码时出错',
  )
  return {
    dictionaries,
    categoryOf: (task: CheckTask) => dictText(task.busiCategory, dictionaries.value.check_busi_type),
    // Spreading a false condition adds no keys, so a label that doesn't apply is absent rather
    // than empty. The keys keep the order written here. For a pre-delivery check, a missing name
    // or phone is filtered out before the join, which leaves no stray gap, and the non-breaking
    // spaces keep the gap from collapsing in HTML.
    factsOf: ({ busiCategory, ...task }: CheckTask): Record<string, string | undefined> => ({
      车架号: task.vin,
      ...(side === 'factory' && task.customerName && { 直服站: task.customerName }),
      ...((isOutbound(busiCategory) || isXunJian(busiCategory, side)) && {
        车型版本: task.vehicleModel,
        动力类型: dictText(task.busiType, dictionaries.value.check_power_type),
        创建时间: task.createTime,
      }),
      ...(isOutbound(busiCategory) && { 物料编码: task.hostCode }),
      ...(busiCategory === checkCategories.preDelivery && {
        联系人: [task.accountManager, task.accountManagerTel].filter(Boolean).join('\u00a0\u00a0'),
        车辆地址: task.truckAddress,
        交机位置: task.deliveryAddress,
        预计到达时间: task.plannedDeliveryDate,
      }),
    }),
  }
}
