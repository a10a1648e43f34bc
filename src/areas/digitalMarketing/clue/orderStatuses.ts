import { getDictList } from '@/api/dictionary'
import { useRecord } from '@/kit/page/useRecord'

/** Returns a function that names an order's status. */
export function useOrderStatuses() {
  const statuses = useRecord(() => getDictList({ dictCode: 'busi_order_status' }), { failed: false })
  return (code?: string) => statuses.data?.find(one => one.dictValue === code)?.dictName
}
