import { getActiveOrderDetail } from '@/api/serviceStation/activeOrder'
import { useRecord } from '@/kit/page/useRecord'

export const useCouponOrder = (id?: string) =>
  useRecord(() => (Number(id) ? getActiveOrderDetail({ id: Number(id) }) : undefined), {
    failed: '获取详情失败，请稍微再试',
  })
