import { signedIn } from '@/api/audience'
import { getTypeList, type ConfigOption } from '@/api/dmcrm'
import { serve } from '@server/core/serve'

const options: Record<string, Omit<ConfigOption, 'id'>[]> = {
  2: ['KT500 牵引车', 'KT380 载货车', 'KT460 自卸车'].map(configName => ({
    configName,
    attr1: 'car_category_name_1',
  })),
  6: ['一周内购车', '一个月内购车', '三个月内购车', '暂无计划'].map(desc => ({ desc })),
  15: ['到店自提', '送车上门'].map(configName => ({ configName })),
}

serve(getTypeList, signedIn, ({ typeId }) => ({
  data: (options[typeId] ?? []).map((option, index) => ({
    id: Number(typeId) * 100 + index,
    ...option,
  })),
}))
