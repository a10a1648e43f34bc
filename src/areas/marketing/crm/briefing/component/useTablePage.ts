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
  function startAnew() {
    pageNum.value = 1
    last.value = undefined
  }
  watch(query, startAnew, { flush: 'sync' })

  const page = useRecord(() => ask({ ...query(), pageNum: pageNum.value, pageSize: 10 }), {
    failed,
    watch: () => [query(), pageNum.value],
    loaded: answer => (last.value = answer),
  })
  const loading = computed(() => page.status === 'loading')
  return reactive({
    pageNum,
    rows: computed(() => (loading.value ? last.value : page.data)?.list ?? []),
    total: computed(() => last.value?.total ?? 0),
    loading,
    empty: computed(() => (page.status === 'failed' ? t('record.failed') : undefined)),
  })
}
