import { minBy, pick } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  getFranchiseeList,
  getServiceEngineerList,
  queryFranchiseeDetail,
  queryFranchiseeDetailList,
  queryFranchiseeInfo,
  queryMaterialStorehouseDetail,
  queryMaterialStorehouseDetailList,
  queryMaterialStorehouseInfo,
  serverPerson,
  siteTypes,
} from '@/api/marketing/customerResourceMap'
import type { Point } from '@/device/location'
import { distance } from '@/utils/coordinates'
import { pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { stationsIn, warehousesIn, withId, inChosenRegion } from './inRegion'
import { mapStations, mapEngineers, mapWarehouses, stockIn } from './resources'

// Service stations and stores of parts.

const nearestOf = <Resource extends Point>(
  all: Resource[],
  from: { userLongitude: number; userLatitude: number },
) => minBy(all, one => distance(one, { longitude: from.userLongitude, latitude: from.userLatitude }))

serve(getFranchiseeList, salesForce, (query, call) =>
  [
    ...stationsIn(query, call).map(one => ({ ...one, type: siteTypes.station })),
    ...warehousesIn(query, call).map(one => ({ ...one, type: siteTypes.partsCentre })),
  ].map(one => pick(one, ['id', 'name', 'longitude', 'latitude', 'type'])),
)
serve(getServiceEngineerList, salesForce, (query, call) =>
  inChosenRegion(mapEngineers(), call, query).map(one => ({
    userId: one.id,
    userName: one.name,
    lng: one.longitude,
    lat: one.latitude,
  })),
)
serve(serverPerson, salesForce, ({ id }, call) => withId(inChosenRegion(mapEngineers(), call), id))
serve(queryFranchiseeDetailList, salesForce, (query, call) => pageOf(stationsIn(query, call), query))
serve(queryFranchiseeDetail, salesForce, ({ id }, call) => withId(inChosenRegion(mapStations(), call), id))
serve(queryFranchiseeInfo, salesForce, (query, call) => {
  const near = stationsIn(query, call)
  const nearest = nearestOf(near, query)
  return {
    nationalFranchiseeCnt: mapStations().length,
    nationalEngineerCnt: mapEngineers().length,
    regionFranchiseeCnt: near.length,
    regionEngineerCnt: inChosenRegion(mapEngineers(), call, query).length,
    nearestFranchiseeName: nearest?.name,
    nearestFranchiseePhone: nearest?.phone,
    nearestFranchiseeResponsibleName: nearest?.responsibleName,
    nearestFranchiseeAddress: nearest?.address,
  }
})

const withStock = <Store extends { id: number }>(store: Store) => ({ ...store, ...stockIn([store]) })

serve(queryMaterialStorehouseDetailList, salesForce, (query, call) =>
  pageOf(warehousesIn(query, call), query, withStock),
)
serve(queryMaterialStorehouseDetail, salesForce, ({ id }, call) =>
  withStock(withId(inChosenRegion(mapWarehouses(), call), id)),
)
serve(queryMaterialStorehouseInfo, salesForce, (query, call) => {
  const all = mapWarehouses()
  const near = warehousesIn(query, call)
  const national = stockIn(all)
  const region = stockIn(near)
  const nearest = nearestOf(near, query)
  return {
    nationalMaterialStorehouseCnt: all.length,
    nationalMaterialTypeCnt: national.materialTypeNum,
    nationalMaterialValue: national.materialValue,
    regionMaterialStorehouseCnt: near.length,
    regionMaterialTypeCnt: region.materialTypeNum,
    regionMaterialValue: region.materialValue,
    nearestMaterialStorehouseName: nearest?.name,
    nearestMaterialStorehousePhone: nearest?.phone,
    nearestMaterialStorehouseResponsibleName: nearest?.responsibleName,
    nearestMaterialStorehouseAddress: nearest?.address,
  }
})
