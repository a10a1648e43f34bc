import { get, ok200, post, type Paging } from '@/api/operation'

export interface TruckDispatchRecord {
  dispatchTime: string
  dispatchOperator: string
  /** Whether the shipment is posted. */
  hasCheckoutSuccess: boolean
  checkoutFailureReason: string
  imgList: string[]
}

/** What the gate knows of a truck. For an unknown code, only the `vin` is filled in, with that code. */
export interface TruckDispatchInfo {
  vin: string
  hasDispatch?: boolean
  /** A code of the dictionary `truck_dispatch_type`. */
  truckDispatchType?: number
  truckDispatchTypeDesc?: string
  customerName?: string
  actualBuyer?: string
  contractNumber?: string
  goodsName?: string
  destination?: string
  deliveryTypeDesc?: string
  customerManagerName?: string
  /** @extra Why the truck mustn't leave yet, or "" without a reason. Missing: it may leave. */
  holdReason?: string
  truckDispatchRecord?: TruckDispatchRecord
}

type HistoryRow = Pick<
  TruckDispatchInfo,
  'vin' | 'truckDispatchTypeDesc' | 'destination' | 'deliveryTypeDesc'
> &
  Pick<TruckDispatchRecord, 'dispatchTime' | 'dispatchOperator'>

export const mostGatePictures = 3

const base = 'api/dms/v1/truck/app/dispatch'

/** `exactQuery` 1: a scanned text, as it is. 0: a typed VIN, or its last characters. */
export const getCarShipOutInfo = get<{ vin: string; exactQuery?: number }, TruckDispatchInfo>(
  `${base}/info`,
  ok200,
)
export const confirmCarShipOut = post<{
  vin: string
  exactQuery: number
  truckDispatchType: number
  imgList: string[]
}>(`${base}/confirm`, ok200)
/** The trucks that have left, whoever let them out. */
export const getCarShioHistoryList = get<Paging & { vin: string }, { list: HistoryRow[] }>(
  `${base}/records/page`,
)
/** Reports a problem at the gate. `type` is the truck's dispatch type. @open the whole operation */
export const reportDispatchException = post<{ type: number; imgList: string[] }>(
  'api/dms/app/v1/reportDispatchException',
  ok200,
)
