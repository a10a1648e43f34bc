import { queryContractDetail } from '@/api/marketing/insurance'
import { useRecord } from '@/kit/page/useRecord'

export const loadFailure = { failed: () => '数据加载失败' }

export const useTask = (id = '') =>
  useRecord(async () => id && (await queryContractDetail({ id })).data, loadFailure)
