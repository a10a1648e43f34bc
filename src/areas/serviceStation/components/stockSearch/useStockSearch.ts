import { isEqual, sum } from 'es-toolkit'
import { reactive, ref, shallowRef } from 'vue'
import * as api from '@/api/serviceStation/stock'
import { useStationCodes } from '@/areas/serviceStation/components/station'
import { currentPosition, whyNoPosition, type Point } from '@/device/location'
import { usePagedList } from '@/kit/list/usePagedList'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { toGcj02 } from '@/utils/coordinates'

const by = (nameOrderBy: api.StockSort['nameOrderBy'], wayOrderBy?: 'asc' | 'desc') => ({
  nameOrderBy,
  wayOrderBy,
})

export const sorts = {
  default: { label: '默认排序', short: '', fields: {} },
  'price-desc': { label: '终端销售价格：高 → 低', short: '价格高 → 低', fields: by('sellPrice', 'desc') },
  'price-asc': { label: '终端销售价格：低 → 高', short: '价格低 → 高', fields: by('sellPrice', 'asc') },
  'stock-desc': {
    label: '实际库存：多 → 少',
    short: '库存多 → 少',
    fields: by('availableInventory', 'desc'),
  },
  asc: { label: '按数量升序', short: '数量升序', fields: by('inventory', 'asc') },
  desc: { label: '按数量降序', short: '数量降序', fields: by('inventory', 'desc') },
  distance: { label: '离我最近', short: '离我最近', fields: by('distance') },
}
export type Sort = keyof typeof sorts

const cleanCodes = (typed: string) => typed.replaceAll('，', ',').replace(/\s/g, '')

type Choice = number | ''
export const noFilters = () => ({
  regionId: '' as Choice,
  franchiseeId: '' as Choice,
  totalStockFlag: '' as Choice,
  technicalFlag: '' as Choice,
  truckModels: [] as number[],
})

/** The search of the network's stock. Changes of the form count from the next `search` on. */
export function useStockSearch(operation: typeof api.getPartsInventoryList) {
  const form = reactive({ materialNo: '', sort: 'default' as Sort, ...noFilters() })
  let position: Point | undefined

  const query = shallowRef<Omit<api.StockQuery, 'pageNum' | 'pageSize'>>()
  const list = usePagedList(operation, query, { keepRows: true, failed: '获取列表数据失败' })

  /** Whether the last search had filters. */
  const isFiltered = ref(false)

  function search() {
    isFiltered.value = !isEqual({ ...form }, { ...form, ...noFilters() })
    const { materialNo, sort, truckModels, ...filters } = form
    query.value = {
      materialNo: cleanCodes(materialNo),
      ...filters,
      matchTruckModelCode: sum(truckModels) || '',
      ...sorts[sort].fields,
      ...(sort === 'distance' && { userLatitude: position?.latitude, userLongitude: position?.longitude }),
    }
  }
  search()

  let newestWish: Sort
  async function sortBy(wish: Sort) {
    newestWish = wish
    if (wish === 'distance') {
      position = await currentPosition().then(toGcj02, () => undefined)
      if (newestWish !== wish) return
      if (!position) toast(await whyNoPosition('获取当前位置失败'), { duration: 1500 })
    }
    form.sort = wish === 'distance' && !position ? 'default' : wish
    search()
  }

  /** Which panels over the list are open. */
  const shown = reactive({ sorts: false, filters: false, regions: false, providers: false })
  const quiet = { failed: false, when: () => shown.filters } as const
  const regions = useRecord(
    () => api.getRegionList({ franchiseeName: '', franchiseeType: '', pageNum: 1, pageSize: 999 }),
    quiet,
  )
  const providers = useRecord(
    () =>
      api.getAllCenterStorageThree({
        franchiseeType: '',
        pageNum: 1,
        pageSize: 99999,
        statusList: [3, 4, 5, 7],
      }),
    quiet,
  )
  const models = useStationCodes('match_truck_model_code')

  return { form, list, search, isFiltered, sortBy, shown, regions, providers, models }
}
