import { reactive, ref, watch } from 'vue'
import {
  Deleteantifake,
  searchantiFakeQuery,
  type ScanTarget,
  type WorkOrderRow,
} from '@/api/serviceStation/antiFake'
import { stored } from '@/device/storage'
import { useSubmit } from '@/kit/form/useSubmit'
import { useRecord } from '@/kit/page/useRecord'
import { onShow } from '@/runtime/lifecycle'

/** The row that was tapped last, for the detail. */
export const serviceOrderItem = stored<WorkOrderRow>('serviceOrderItem', { until: 'switchOrg' })

const columns = { materialNo: '配件编码', materialName: '配件名称', sourceCode: '溯源码', sn: 'S/N' }

/** The parts that were scanned for an order or a delivery. `table()` is all that a `SelectTable` needs. */
export function useScannedParts(target: ScanTarget) {
  const pageNum = ref(1)
  const selected = ref<(string | number)[]>([])
  const page = useRecord(() => searchantiFakeQuery({ ...target, pageNum: pageNum.value, pageSize: 10 }), {
    failed: false,
  })
  watch(pageNum, page.refresh)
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
      empty: page.status === 'failed' ? '加载失败' : undefined,
      pageNum: pageNum.value,
      selected: selected.value,
      'onUpdate:pageNum': (number: number) => (pageNum.value = number),
      'onUpdate:selected': (ids: (string | number)[]) => (selected.value = ids),
    }),
    remove: () =>
      submit({
        send: () => Deleteantifake({ ids: selected.value.map(Number) }),
        failed: '删除失败',
        done: '删除成功',
        next() {
          selected.value = []
          return page.refresh()
        },
      }),
  })
}
