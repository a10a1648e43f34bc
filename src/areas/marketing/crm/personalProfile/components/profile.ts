import { quadrantPersonalV4 } from '@/api/marketing/scores'
import { useRecord } from '@/kit/page/useRecord'

/** The profile of a person on a day. */
export const useProfile = (
  day: () => string,
  person: () => { accountId?: number; companyId?: number; deptId?: number } | undefined,
) =>
  useRecord(
    () => {
      const { accountId, companyId, deptId } = person() ?? {}
      return accountId ? quadrantPersonalV4({ dateStr: day(), companyId, deptId, accountId }) : undefined
    },
    { failed: '获取接口数据时发生了错误', watch: () => `${day()} ${person()?.accountId}` },
  )
