import { getActiveOrderDetail } from '@/api/serviceStation/activeOrder'
import { useRecord } from '@/kit/page/useRecord'
import { exactNumber } from '@/utils/number'

export const useCouponOrder = (id?: string) =>
  useRecord(() => (exactNumber(id) ? getActiveOrderDetail({ id: exactNumber(id) }) : undefined), {
    failed: '获取详情失败，请稍微再试',
  })
