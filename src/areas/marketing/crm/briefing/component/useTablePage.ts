import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { Rows } from '@/api/marketing/briefing'
import type { Paging } from '@/api/operation'
import { useRecord } from '@/kit/page/useRecord'
import { t } from '@/locale'

/** Ten rows for a `DataTable`. A new query starts at the first page; while a page turns, the table stays as it is. */
export function useTablePage<Query extends object, Row>(
  ask: (params: Query & Paging) => Promise<Rows<Row> | undefined>,
  query: () => Query,
  failed: string,
) {
  const pageNum = ref(1)
  const last = shallowRef<Rows<Row>>()
  watch(query, () => ([pageNum.value, last.value] = [1, undefined]), { flush: 'sync' })

  const page = useRecord(() => ask({ ...query(), pageNum: pageNum.value, pageSize: 10 }), {
    failed,
    watch: () => [query(), pageNum.value],
    loaded: answer => (last.value = answer),
  })
  const isLoading = () => page.status === 'loading'
  const reasons = {
    loading: t('list.loading'),
    failed: t('record.failed'),
    ready: '暂无数据',
    missing: '暂无数据',
  }
  return reactive({
    pageNum,
    rows: computed(() => (isLoading() ? last.value : page.data)?.list ?? []),
    total: computed(() => last.value?.total ?? 0),
    empty: computed(() => reasons[page.status]),
  })
}
