import { stationSource } from '@/api/dictionary'
import type { CheckTask } from '@/api/serviceStation/checkOrder'
import { useDictionaries } from '@/services/dictionaries'
import { dictText } from '@/utils/dictionary'

const fullNames: Record<string, string> = { 防锈: '防锈运转', 交机: '交机检查' }

/** The texts on the card of a quality check. */
export function useCheckNames() {
  const dictionaries = useDictionaries(
    stationSource,
    ['qa_app_status', 'qa_busi_type', 'qa_busi_category', 'qa_examine_result'],
    '获取字典码时出错',
  )
  function cardOf(task: CheckTask) {
    const { qa_app_status, qa_busi_type, qa_busi_category } = dictionaries.value
    const category = dictText(task.busiCategory, qa_busi_category)
    return {
      number: task.taskCode,
      state: dictText(task.status, qa_app_status),
      facts: {
        检查类型: fullNames[category] ?? category,
        业务类型: dictText(task.busiType, qa_busi_type),
        车架号: task.vin,
        车型版本: task.vehicleModel,
        服务站: task.customerName,
        创建时间: task.createTime,
      },
    }
  }
  return { dictionaries, cardOf }
}
