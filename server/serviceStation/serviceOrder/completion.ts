/*
 * Serves the last part of a repair: collecting photos, reading a nameplate, recording the fault
 * and completing the order. Photos are first kept as `photoDraft` on the order, and completion
 * checks the submitted ones kind by kind before it stores them as `photos`. `needOrderForPhotos`
 * decides for the draft, the shutdown flag and the completion alike whether the order is far
 * enough. Files of the talk with the customer are kept apart, in a collection of their own.
 */
import { pick } from 'es-toolkit'
import { homeStations, withCode } from '@/api/audience'
import * as api from '@/api/serviceStation/serviceOrder'
import { orderCodes, REPAIR_STATUS, workedAs } from '@/api/serviceStation/serviceOrder'
import { nowText } from '@server/core/clock'
import { collection } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { requireFile, serveUpload } from '@server/core/files'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { demoPictures } from '@server/core/samples'
import { serve, type Call } from '@server/core/serve'
import { noteForCentre } from '@server/svcdesk/stationJobs'
import { spendCoupon } from '../coupons'
import { seenOrders, serviceOrders } from '.'
import { photoKinds } from './photoKinds'
import { needOrderInWork, withMark, step } from './work'

const { HAVE_ARRIVE, START_REPAIR, FINISH_REPAIR } = REPAIR_STATUS
const repairers = withCode(orderCodes.repair)

/**
 * An order for which photos can be taken: from the start of the repair on, or from the crew's arrival on, if it has
 * driven out for something else than a rescue.
 */
function needOrderForPhotos(id: number, call: Call) {
  // Both states are admitted at first, and the checks below narrow the arrived ones. A rescue that
  // has just arrived is refused until its repair starts, whereas a patrol inspection with an
  // `arrive` mark passes.
  const order = needOrderInWork(id, call, HAVE_ARRIVE, START_REPAIR)
  const hasDrivenOut = order.type !== 'OUT_REPAIR' && order.marks.arrive
  refuseUnless(order.repairStatusCode === START_REPAIR || hasDrivenOut, '请先开始维修')
  return order
}

serve(api.getImgDataDoc, homeStations, ({ dicCode }) => photoKinds(dicCode))
serve(api.systemTime, homeStations, () => ({ data: nowText() }))

serve(api.cachePhotosInfo, homeStations, ({ id, urlImg }, call) => {
  // An empty list is a request to read the draft, so it can't be used to clear one. Reading needs
  // only an order that the caller can see, whatever its state.
  if (!urlImg.length) return { urlImg: seenOrders(call).need(id).photoDraft ?? [] }
  // Every address in both lists of each entry has to pass `requireFile` before the draft is
  // replaced.
  urlImg.flatMap(({ avatar, trueAvatar }) => [...avatar, ...trueAvatar]).forEach(requireFile)
  serviceOrders.update(needOrderForPhotos(id, call).id, { photoDraft: urlImg })
  return { urlImg }
})

/**
 * The set keeps a truck with several orders from appearing more than once. Each VIN is wrapped in
 * a list because a sample is a row of values, which the handler below unpacks.
 */
const readNameplate = demoPictures('铭牌', () =>
  [...new Set(serviceOrders.all(api.isWithCrew).map(order => order.truckVin))].map(vin => [vin]),
)
serve(api.recognizeVin, homeStations, ({ imageUrls: [address = ''] }) => {
  // Only the first image is read. If no nameplate is recognised, the answer has status 0 instead
  // of an error.
  const [vin = ''] = readNameplate(address) ?? []
  return { status: vin ? 1 : 0, extractValue: vin }
})

serve(api.outRepairCompletedStop, repairers, ({ id, shutDownFlag }, call) => {
  serviceOrders.update(needOrderForPhotos(id, call).id, { shutDownFlag })
  return true as const
})

function faultOf(form: api.Completion) {
  const subClasses = stationDictionaries.childrenOf('fault_part_first_level', form.faultPartFirstLevel)
  // The subclass is looked for among the children of the chosen part only, so one that belongs to
  // another part is refused. Codes are compared as text, as the form holds them.
  const isKnown = subClasses.some(one => String(one.dicCode) === form.faultPartSecondLevel)
  refuseWrong([...api.faultChecks(form), [!isKnown, '请选择故障部件子类']])
  return {
    ...pick(form, ['shutDownFlag', 'faultPartFirstLevel', 'faultPartSecondLevel']),
    supplierRepairFlag: form.supplierRepairFlag ? 1 : 0,
  }
}

serve(api.outRepairCompleted, repairers, (form, call) => {
  const order = needOrderForPhotos(form.id, call)
  // This is false for work that records no fault, and spreading false below adds no fields.
  const fault = api.recordsFault(workedAs(order)) && faultOf(form)
  // Goes through the kinds that the work calls for, not through what was sent. A missing kind is
  // checked as an empty list, and photos under a code that isn't called for are not stored.
  const photos = photoKinds(api.photoCodeOf(workedAs(order))).map(kind => {
    const attachUrlList =
      form.busiAttachDTOList.find(one => one.attachCode === kind.dicCode)?.attachUrlList ?? []
    refuseWrong([api.photoCheck(kind, attachUrlList)])
    attachUrlList.forEach(requireFile)
    return { attachCode: kind.dicCode, attachUrlList }
  })
  // The coupon is spent after the fault and the photos have been checked, so a form refused there
  // doesn't use it up.
  spendCoupon(order, form.issueId, form.vehicleType)
  step.complete(order, {
    ...fault,
    ...withMark(order, 'finish', {
      longitude: form.workerSceneFinishLongitude,
      latitude: form.workerSceneFinishLatitude,
      address: form.workerSceneFinishAddress,
    }),
    repairStatusCode: FINISH_REPAIR,
    photos, // `photoDraft` stays, for a page that is opened again after a lost answer or a restart
  })
  noteForCentre(order, '已现场完工', call)
  return true as const
})

/** The photos and recordings of the talk with the customer. */
const talkFiles = collection<{ workOrderId: number; fileType: number; url: string }>('talkFiles')

// The order is looked up for the caller first, so a file can't be attached to an order that the
// caller doesn't see.
serveUpload(api.communicationUpload, homeStations, ({ imgUrl }, { workOrderId, fileType }, call) => {
  talkFiles.insert({ workOrderId: seenOrders(call).need(workOrderId).id, fileType, url: imgUrl })
})

serve(api.getRecorderList, homeStations, ({ workOrderId }, call) => {
  const { id } = seenOrders(call).need(workOrderId)
  const addresses = (fileType: number) =>
    talkFiles
      .where('workOrderId', id)
      .filter(one => one.fileType === fileType)
      .map(one => one.url)
  // Photos are returned as plain addresses, but each recording is wrapped in an object with
  // `fileUrl`.
  return {
    photoUrlList: addresses(api.talkFileTypes.photo),
    voiceList: addresses(api.talkFileTypes.recording).map(fileUrl => ({ fileUrl })),
  }
})
