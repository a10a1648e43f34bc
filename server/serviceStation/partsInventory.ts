/*
 * Answers the parts pages of service stations: searching stock, the repair work a part needs,
 * regions and storehouses. The search joins each stock row with its material, storehouse,
 * organisation and place, filters, then sorts and pages. Nothing here writes stock, and amounts
 * kept in cents leave as yuan.
 */
import { orderBy, uniq } from 'es-toolkit'
import { serviceStaff, signedIn } from '@/api/audience'
import * as api from '@/api/serviceStation/stock'
import { distance } from '@/utils/coordinates'
import { stationDictionaries } from '@server/core/dictionaries'
import { finds, pageOf } from '@server/core/lists'
import { organisations } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { isInRegion, serviceRegions, stations } from '@server/stations/stations'
import { materials } from './catalogue'
import { toYuan } from './cents'
import { heldBy, stock, storehouses } from './stock'

// The codes are single bits, so that one number can stand for several models; a new code must be
// the next power of two.
stationDictionaries.add({ match_truck_model_code: { 1: '牵引车', 2: '自卸车', 4: '载货车', 8: '搅拌车' } })

/** Where the maker's own stores lie. */
const depot = { provinceCode: '33', bd09: { longitude: 120.1, latitude: 30.87 } }
const typeNames: Record<string, string> = { FRANCHISEE: '直营服务站', SOCIAL: '社会服务站' }
const hourlyYuan = 55

function search(query: api.StockQuery) {
  const { regionId, franchiseeId, technicalFlag = '', nameOrderBy, wayOrderBy = 'asc' } = query
  // Dropping empty pieces turns an empty field into no keywords, which matches every part.
  const keywords = query.materialNo.split(',').filter(Boolean)
  // A sum of model codes: 5 asks for 1 or 4, so a part with 6 fits (5 & 6 = 4) and one with 2
  // doesn't (5 & 2 = 0). An empty choice becomes 0 and a missing one NaN, and both switch the
  // filter off.
  const models = Number(query.matchTruckModelCode)
  const user = {
    longitude: query.userLongitude ?? 0,
    latitude: query.userLatitude ?? 0,
    datum: 'GCJ-02' as const,
  }

  const found = stock.all().flatMap(({ materialId, storeId, quantity, cents }) => {
    const { materialNo, materialName, abaFlag, truckModels, isTechnicalChange } = materials.get(materialId)!
    const { orgId, name: storehouseName } = storehouses.get(storeId)!
    // Storehouses of organisations that aren't stations count as lying at the depot, for the
    // region filter as well as the distance.
    const place = stations.get(orgId) ?? depot
    // With 5 in stock and 2 held, 3 are available, while `inventory` still shows 5.
    const availableInventory = quantity - heldBy({ storeId, materialId })
    const fits =
      (!keywords.length || keywords.some(keyword => finds(keyword, materialNo, materialName))) &&
      (!regionId || isInRegion(place, regionId)) &&
      (!franchiseeId || orgId === franchiseeId) &&
      (!query.totalStockFlag || availableInventory > 0) &&
      (technicalFlag === '' || Number(isTechnicalChange) === technicalFlag) &&
      (!models || models & truckModels)
    // An empty array makes `flatMap` drop the row.
    if (!fits) return []
    const { name: franchiseeName, orgExtType } = organisations.get(orgId)!
    return {
      materialId,
      materialNo,
      materialName,
      abaFlag,
      franchiseeName,
      franchiseeTypeName: typeNames[orgExtType] ?? '配件中心库',
      storehouseName,
      inventory: quantity,
      availableInventory,
      sellPrice: toYuan(cents),
      distance: nameOrderBy === 'distance' ? distance(user, { ...place.bd09, datum: 'BD-09' }) : undefined,
    }
  })
  // Sorting comes before paging, or each page would be sorted only within itself.
  return pageOf(nameOrderBy ? orderBy(found, [nameOrderBy], [wayOrderBy]) : found, query)
}
serve(api.getPartsInventoryList, serviceStaff, search)
serve(api.getPartsInventoryListThree, serviceStaff, search)

serve(api.getMaintenanceConfiguration, serviceStaff, ({ materialId }) => {
  const part = materials.get(materialId)
  refuseUnless(part, '配件不存在')
  return {
    sellPrice: toYuan(part.cents),
    manHourPrice: hourlyYuan,
    faultPartList: [{ faultPart: part.materialName, productGroupDesc: part.categoryName }],
    maintenanceConfigurationItemDTO: part.operations.map(({ code, name, workHours }) => ({
      maintenanceOperation: code,
      maintenanceOperationName: name,
      manHours: workHours,
      beGenOldMaterial: Number(code === 'REPLACE'),
      beReplaceMaterial: Number(code === 'REPLACE'),
    })),
  }
})

serve(api.getRegionList, signedIn, () => ({
  list: Object.entries(serviceRegions).map(([id, regionName]) => ({ id: Number(id), regionName })),
}))

// An organisation with several storehouses is listed once, and is counted so in the pages.
serve(api.getAllCenterStorageThree, serviceStaff, page =>
  pageOf(uniq(storehouses.all().map(store => store.orgId)), page, franchiseeId => ({
    franchiseeId,
    franchiseeName: organisations.get(franchiseeId)!.name,
  })),
)

const storesOf = (orgId: number) => storehouses.where('orgId', orgId).map(({ id, name }) => ({ id, name }))
serve(api.getWarehouseList, signedIn, (_, { org }) => storesOf(org.id))
serve(api.getStorehouseListAll, signedIn, (_, { org }) => ({ data: storesOf(org.id) }))
