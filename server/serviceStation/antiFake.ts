/*
 * Records which pieces of parts were scanned for a service order or a delivery. A trace code names
 * one part and is recorded at once, whereas a serial number may fit several parts, so
 * `Addantifake` returns the candidates and `addMaterNo` records the chosen one. Both ways end in
 * `addScan`, which refuses duplicates, stores the scan and calls the watcher for its kind of
 * target. Deleting a scan calls the same watcher, so each kind in use must have one.
 */
import { homeStations, signedIn } from '@/api/audience'
import * as api from '@/api/serviceStation/antiFake'
import { collection, type Stored } from '@server/core/database'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { organisations } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { Registry } from '@server/core/registry'
import { demoCodes } from '@server/core/samples'
import { serve, type Call } from '@server/core/serve'
import { plateOf } from '@server/trucks/trucks'
import { demoOrderId, demoStations } from './serviceOrder/cast'
import { codesOf, seenOrders, serviceOrders } from './serviceOrder'
import { isListedPart, materials, partWithNo, type Part } from './catalogue'
import type { Order } from './serviceOrder/kinds'

/** The code on a part's label: the part's number, and the number of the piece. */
export const traceCode = ({ materialNo }: Part, serial: number) =>
  `T${materialNo}-${String(serial).padStart(4, '0')}`

/**
 * Reads the part number back out of a trace code. It may contain hyphens itself, as the last one
 * with exactly four digits after it is the separator: TAB-12-0001 gives AB-12.
 */
const partWithCode = (code: string) => partWithNo(/^T(.+)-\d{4}$/.exec(code)?.[1] ?? '')

/**
 * Plays the register of serial numbers. Suppliers number their parts themselves, so several parts can have the same one.
 */
function partsWithSerial(sn: string) {
  // Text of any other form gives `NaN`, which equals no remainder, so the result is an empty list.
  const number = Number(/^SN(\d{6,})$/.exec(sn)?.[1])
  // SN20260003 leaves a remainder of 3, which fits the listed parts with ids 3, 19, 35 and so on.
  return materials.all(part => isListedPart(part) && part.id % 16 === number % 16)
}

demoCodes('配件溯源码和 S/N', () => ({
  ...Object.fromEntries(
    materials
      .all()
      .slice(0, 4)
      .map(part => [part.materialName, traceCode(part, 1)]),
  ),
  'S/N': 'SN20260003',
}))

type TargetKind = keyof api.ScanTarget
/**
 * `targetId` is an id of the sort that `kind` names, so the two must be read together.
 */
export type Scan = Omit<api.AntiFakeRecord, 'id'> & {
  orgId: number
  kind: TargetKind
  targetId: number
  /** The parts order, if the scan belongs to a delivery. */
  orderId?: number
  deviceId: string
}

export const scans = collection<Scan>('scannedParts', () =>
  demoStations.flatMap(orgId =>
    [6, 3].map(id => {
      // The station's id serves as the serial number, so the same part gets a different code at
      // each station and the demo orders don't claim the same piece.
      const part = materials.get(id)!
      const { materialNo, materialName } = part
      const target = { orgId, kind: 'workOrderId' as const, targetId: demoOrderId('unpaid', orgId) }
      return { ...target, materialNo, materialName, sourceCode: traceCode(part, orgId), sn: '', deviceId: '' }
    }),
  ),
)
const ours = visible(scans, '扫码记录', (scan, { org }) => scan.orgId === org.id)

type ScanWatcher = (scan: Stored<Scan>, change: 'added' | 'deleted', call: Call) => void
const watchers = new Registry<TargetKind, ScanWatcher>('watcher of scans')
/** Declares what follows when a part is scanned for something, or a scan is deleted. The function may refuse this. */
export const onScan = watchers.add.bind(watchers)

function rowOf(order: Stored<Order>): api.WorkOrderRow {
  const { id, orderNo, settleNo, settleStatusName, truckVin, contactMan, contactPhone, submitTime } = order
  const { typeName, statusName } = codesOf(order)
  const serviceStationName = organisations.get(order.orgId)!.name
  return {
    id,
    orderNo,
    typeName,
    statusName,
    settleNo,
    settleStatusName,
    serviceStationName,
    truckVin,
    plate: plateOf(truckVin),
    contactMan,
    contactPhone,
    submitTime,
  }
}

onScan('workOrderId', ({ kind, targetId, sourceCode }, change, call) => {
  // The order must be visible to the caller and still take scans, for deleting as well as for
  // adding.
  const order = seenOrders(call).need(targetId)
  refuseUnless(api.takesScans(rowOf(order)), '该工单当前不能换件扫码')
  // Different pieces can share a serial number, so scans without a trace code skip the search
  // below, and a deletion can't cause a conflict.
  if (!sourceCode || change === 'deleted') return
  // A piece can only be built in once. Scans for cancelled orders don't count.
  const other = scans
    .where('sourceCode', sourceCode)
    .filter(one => one.kind === kind && one.targetId !== targetId)
    .map(one => serviceOrders.get(one.targetId)!)
    .find(one => one.status !== 'CANCELED')
  refuseUnless(!other, `该配件已用于工单${other?.orderNo}，请核对溯源码。如无误，请改录S/N`)
})

/**
 * A delivery wins if both ids are given. With neither, the target id is 0.
 */
const targetOf = ({ workOrderId, busiDeliverId }: api.ScanTarget) =>
  busiDeliverId
    ? { kind: 'busiDeliverId' as const, targetId: busiDeliverId }
    : { kind: 'workOrderId' as const, targetId: workOrderId ?? 0 }

/** The scans of a service order, or of all deliveries of a parts order. */
function scansFor(target: api.ScanTarget, call: Call) {
  const { kind, targetId } = targetOf(target)
  // Scans of the requested kind are matched by their target. Those of the other kind are matched
  // by `orderId`, which is how a parts order finds the scans of its deliveries.
  return ours(call).all(scan => (scan.kind === kind ? scan.targetId : scan.orderId) === targetId)
}

function addScan({ materialNo, materialName }: Part, entry: api.ScanEntry, call: Call) {
  const { code: sourceCode, sn, deviceId } = entry
  // Scans with a trace code are compared by it, the others by serial number, within the same
  // target.
  const isThere = scansFor(entry, call).some(scan =>
    sourceCode ? scan.sourceCode === sourceCode : scan.sn === sn,
  )
  refuseUnless(!isThere, '该配件已录入，请勿重复添加')
  const scan = scans.insert({
    ...targetOf(entry),
    orgId: call.org.id,
    materialNo,
    materialName,
    sourceCode,
    sn,
    deviceId,
  })
  // The watcher runs after the insert, so it meets the new scan in the collection and must leave
  // it out when looking for others.
  watchers.get(scan.kind)!(scan, 'added', call)
}

serve(api.searchWorkOrderList, homeStations, ({ orderNo, status, type, ...page }, call) => {
  const found = seenOrders(call).all(order => {
    // The filters arrive as text and the codes are numbers, hence the conversion below. An empty
    // filter lets everything through.
    const { typeCode, statusCode } = codesOf(order)
    return (
      finds(orderNo, order.orderNo) && (!type || +type === typeCode) && (!status || +status === statusCode)
    )
  })
  return pageOf(found.sort(latestBy('submitTime')), page, rowOf)
})

serve(api.searchantiFakeQuery, signedIn, (query, call) => pageOf(scansFor(query, call).toReversed(), query))

serve(api.Addantifake, homeStations, (entry, call) => {
  // The trimmed entry is also returned, so the client can send it back to `addMaterNo` with the
  // chosen part.
  const query = { ...entry, code: entry.code.trim(), sn: entry.sn.trim() }
  if (query.code) {
    const part = partWithCode(query.code)
    refuseUnless(part, '溯源码无效，请核对后重试')
    addScan(part, query, call)
    // An empty list says that the scan is recorded and there is nothing to choose.
    return { datas: [], query }
  }
  const parts = partsWithSerial(query.sn)
  refuseUnless(parts.length, '未查询到该S/N对应的物料')
  const datas = parts.map(part => ({
    productCode: String(part.id),
    productNo: part.materialNo,
    productName: part.materialName,
  }))
  return { datas, query }
})

serve(api.addMaterNo, homeStations, ({ datas: [chosen], query }, call) => {
  // Looks the candidates up again, so the choice must be a part that fits this serial number.
  const part = partsWithSerial(query.sn).find(({ id }) => String(id) === chosen?.productCode)
  refuseUnless(part, '请选择物料')
  // The code is emptied so that the scan is stored and compared by its serial number.
  addScan(part, { ...query, code: '' }, call)
})

serve(api.Deleteantifake, homeStations, ({ ids }, call) => {
  // The set drops repeated ids, which would no longer be found after the first removal.
  for (const id of new Set(ids)) {
    // Fetched before the removal, because the watcher still needs the scan's contents.
    const scan = ours(call).need(id)
    scans.remove(id)
    watchers.get(scan.kind)!(scan, 'deleted', call)
  }
})
