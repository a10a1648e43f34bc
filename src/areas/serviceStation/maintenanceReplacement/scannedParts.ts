import { reactive, ref } from 'vue'
import {
  Deleteantifake,
  searchantiFakeQuery,
  type ScanTarget,
  type WorkOrderRow,
} from '@/api/serviceStation/antiFake'
import { useSubmit } from '@/kit/form/useSubmit'
import { handOver } from '@/kit/page/handOver'
import { useRecord } from '@/kit/page/useRecord'
import { t } from '@/locale'
import { onShow } from '@/runtime/lifecycle'
import { exactNumber } from '@/utils/number'

/** The work order that the detail shows. */
export const serviceOrderItem = handOver<WorkOrderRow>('serviceOrderItem')

const columns = { materialNo: '配件编码', materialName: '配件名称', sourceCode: '溯源码', sn: 'S/N' }

/** The parts that were scanned for an order or a delivery. `table()` is all that a `SelectTable` needs. */
export function useScannedParts(target: ScanTarget) {
  const selected = ref<(string | number)[]>([])
  let wished = 1
  const page = useRecord(
    async () => {
      const pageNum = wished
      return { pageNum, ...(await searchantiFakeQuery({ ...target, pageNum, pageSize: 10 })) }
    },
    { failed: false },
  )
  onShow(page.refresh)

  const { submit } = useSubmit()
  return reactive({
    selected,
    refresh: page.refresh,
    table: () => ({
      columns,
      folded: true,
      rows: page.data?.list ?? [],
      total: page.data?.total,
      empty: page.data ? undefined : t(page.status === 'failed' ? 'record.failed' : 'list.loading'),
      pageNum: page.data?.pageNum,
      selected: selected.value,
      'onUpdate:pageNum'(pageNum: number) {
        wished = pageNum
        return page.refresh()
      },
      'onUpdate:selected': (ids: (string | number)[]) => (selected.value = ids),
    }),
    remove: () =>
      submit({
        send: () => Deleteantifake({ ids: selected.value.map(exactNumber) }),
        failed: '删除失败',
        done: '删除成功',
        next() {
          selected.value = []
          return page.refresh()
        },
      }),
  })
}
