import { computed } from 'vue'
import { getIssueTypeList } from '@/api/svcdesk/feedback'
import { useRecord } from '@/kit/page/useRecord'

/** The types of a feedback, in two levels. */
export function useIssueTypes() {
  const types = useRecord(
    () => getIssueTypeList({ pageNum: 1, pageSize: 100, systemCode: 'zedmo', status: 'N02501' }),
    { failed: '查询工单类型列表失败' },
  )
  const all = () => types.data?.list ?? []
  const nameOf = (id?: number) => all().find(type => type.id === id)?.name
  return {
    types,
    nameOf,
    /** The names of the upper type and of the type itself. */
    namesOf: (id?: number) => [nameOf(all().find(type => type.id === id)?.parentId), nameOf(id)],
    tree: computed(() =>
      all()
        .filter(({ parentId }) => !parentId)
        .map(type => ({ ...type, children: all().filter(({ parentId }) => parentId === type.id) })),
    ),
  }
}
