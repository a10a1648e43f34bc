/*
 * Serves the insurance and Beidou registration of a contract's trucks, from the task list to the
 * submissions and the readings of uploaded pictures. Each save handler first finds the caller's
 * task through `ownTask`, then checks its own form, and hands a uniform content to `register`,
 * which stores it and asks for approval where needed. The progress shown in the lists isn't stored
 * with the task: it is counted from the registrations and their approval states on each request.
 * Sales handlers look tasks up through `seenTasks(call)`, and the factory's read handlers through
 * `seenTasks.readableBy(call)`.
 */
import { isEqual } from 'es-toolkit'
import { factory, salesForce, withCode } from '@/api/audience'
import * as api from '@/api/marketing/insurance'
import { unlinkRequests } from '@server/core/approvals'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { dmsDictionaries } from '@server/core/dictionaries'
import { requireFile } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { demoPictures } from '@server/core/samples'
import { serve, type Call } from '@server/core/serve'
import { branchOf, contracts, mayChange, newestFirst, responsibleNameOf } from './contracts'
import { daysAgo, demoContractIds, demoPlate } from './demo'
import { contractOf, ordersOf, readsContractOf } from './orders'
import {
  storePlates,
  openVins,
  registeredVins,
  pageOfTask,
  platesIn,
  registrationRequests,
  registrations,
  registrationsOf,
  registrationTasks,
  vinsOf,
  type Kind,
  type Registration,
  type RegistrationTask,
} from './registrations'
import { auditOf, stateOf } from './requests'

/**
 * Beside the rule on the contract, this hands over the approval flow ids of the task's
 * submissions. A submission stored without approval contributes undefined.
 */
const seenTasks = visible(registrationTasks, '登记任务', readsContractOf, ({ id }) =>
  registrations.where('taskId', id).map(one => one.auditFlowId),
)

/**
 * The state of the submission that matters most: the last that has to be corrected, or else the last that waits, or
 * else the last.
 */
function mainStateOf(task: Stored<RegistrationTask>, kind: Kind) {
  // The searches from the end take the last element as the latest, so they rely on
  // `registrationsOf` giving the oldest first.
  const all = registrationsOf(task, kind)
  const open = openVins(task, kind)
  // A rejection counts only while one of its trucks is still open. If truck A was rejected and
  // `openVins` no longer lists it, the old rejection stops hiding a later submission that waits or
  // is approved.
  const isToCorrect = (one: Registration) =>
    stateOf(one) === 'rejected' && one.vins.some(vin => open.includes(vin))
  const decisive = all.findLast(isToCorrect) ?? all.findLast(one => stateOf(one) === 'waiting') ?? all.at(-1)
  return decisive && auditOf(decisive)
}

function taskRow(task: Stored<RegistrationTask>): api.InsuranceTask {
  const contract = contractOf(task)
  const { contractNumber, buyer, actualBuyer } = contract
  // Undefined as long as nothing of this kind has been submitted, so the row then carries no state
  // name.
  const stateName = (kind: Kind) => mainStateOf(task, kind)?.auditStatusName
  return {
    ...task,
    contractNumber,
    buyer,
    actualBuyer,
    insuranceNumber: vinsOf(task).length,
    purchasedNumber: registeredVins(task, 'insurance').length,
    bdsNetworkNumber: vinsOf(task).length,
    bdsConnectedNumber: registeredVins(task, 'beidou').length,
    responsiblePerson: responsibleNameOf(contract),
    branchCompany: branchOf(contract),
    insuranceAuditStatusName: stateName('insurance'),
    bdsAuditStatusName: stateName('beidou'),
  }
}

// The page searches by any keyword, but sends it in the field of the contract's number.
serve(api.queryInsuranceList, salesForce, ({ contractNumber: keyword, completed, ...page }, call) => {
  // Only Beidou decides the tab, whatever the insurance's progress. With 5 trucks, 4 registered
  // means unfinished and 5 finished; a task without trucks counts as finished, since 0 < 0 is
  // false.
  const tabOf = (task: Stored<RegistrationTask>) =>
    registeredVins(task, 'beidou').length < vinsOf(task).length
      ? api.beidouProgress.unfinished
      : api.beidouProgress.finished
  const found = seenTasks(call).all(task => {
    const { contractNumber, buyer, actualBuyer } = contractOf(task)
    return (
      finds(keyword, contractNumber, buyer, actualBuyer, task.documentNumber) &&
      (!completed || completed === tabOf(task))
    )
  })
  return { data: pageOf(newestFirst(found), page, taskRow) }
})

serve(api.queryContractDetail, factory, ({ id }, call) => ({
  data: taskRow(seenTasks.readableBy(call).need(id)),
}))

serve(api.deleteInsurance, withCode(api.deleteTaskCode), ({ id }, call) => {
  const task = seenTasks(call).need(id)
  const submitted = registrations.where('taskId', task.id)
  // Checked before anything is removed, so a refusal leaves the task and all its submissions in
  // place.
  refuseUnless(!submitted.some(one => stateOf(one) === 'waiting'), '该任务有登记正在审批中，不能删除')
  for (const one of submitted) registrations.remove(one.id)
  registrationTasks.remove(task.id)
  // `pageOfTask` works from the task object still in hand, so this can follow the removal. Both
  // kinds have their own page, hence the loop.
  for (const kind of ['insurance', 'beidou'] as const) unlinkRequests(pageOfTask(task, kind, 'view'))
})

// `as const` keeps the kinds as literal types, which `openVins` needs; as plain strings they
// wouldn't fit `Kind`.
for (const [operation, kind] of [
  [api.queryLeftVin, 'insurance'],
  [api.queryBdLeftVin, 'beidou'],
] as const)
  serve(operation, salesForce, ({ id }, call) => ({
    data: openVins(seenTasks(call).need(id), kind).map(truckVin => ({ truckVin })),
  }))

// Narrows the asked VINs to those still open for insurance. For open A, B and a request for B, C
// the answer is B alone, in the order of `openVins`.
serve(api.queryUnRegisterVin, salesForce, ({ id, vins }, call) => ({
  data: openVins(seenTasks(call).need(id), 'insurance').filter(vin => vins.includes(vin)),
}))

/** The submissions of one form, the latest first. */
function history<Form extends 'policies' | 'groups' | 'trucks'>(id: number | string, form: Form, call: Call) {
  const task = seenTasks.readableBy(call).need(id)
  // The filter on the form is what makes the cast to `NonNullable` below hold. Beidou submissions
  // come in two forms, `groups` and `trucks`, so the kind alone wouldn't tell them apart.
  return newestFirst(registrations.where('taskId', task.id).filter(one => Boolean(one[form]))).map(one => ({
    ...auditOf(one),
    commitTime: one.createTime,
    notOperateLicenseReason: one.notOperateLicenseReason,
    bookings: one[form] as NonNullable<Registration[Form]>,
  }))
}

serve(api.queryBookingDetail, factory, ({ id }, call) => ({ data: history(id, 'policies', call) }))
serve(api.queryBdsBookingDetail, factory, ({ id }, call) => ({ data: history(id, 'groups', call) }))
serve(api.queryBdsBookingDetailNew, factory, ({ id }, call) => ({
  data: { oldBookingDTOList: history(id, 'groups', call), newBookingDTOList: history(id, 'trucks', call) },
}))

/** The task that all bookings name, which must be the user's own. */
function ownTask(bookings: { insuranceId: number | string }[], call: Call) {
  // Must come first, because the next line reads the first booking.
  refuseUnless(bookings.length, '请填写登记信息')
  const task = seenTasks(call).need(bookings[0].insuranceId)
  // Ids may arrive as text or number, so they are compared as numbers: '12' and 12 name the same
  // task.
  refuseUnless(
    bookings.every(one => Number(one.insuranceId) === task.id),
    '一次只能登记一个任务',
  )
  // Seeing a task isn't enough to register: `seenTasks` also admits people who may only read the
  // contract.
  refuseUnless(mayChange(contractOf(task), call), '只有合同的大客户经理可以登记')
  return task
}

/** Stores a submission, and starts its approval if it needs one. */
function register(
  task: Stored<RegistrationTask>,
  content: Omit<Registration, 'taskId' | 'createTime'>,
  call: Call,
  needsApprover = true,
) {
  // `delete` returns false for a VIN that isn't in the set, so taking each one out refuses unknown
  // trucks and also a VIN listed twice in the same submission.
  const open = new Set(openVins(task, content.kind))
  for (const vin of content.vins) refuseUnless(open.delete(vin), `车架号${vin}已登记或不属于该任务`)
  const plates = platesIn(content).map(one => one.plate)
  // For plates X, Y, X the third has position 2 but is first found at 0, so X is reported.
  const repeated = plates.find((plate, nth) => plates.indexOf(plate) < nth)
  refuseUnless(!repeated, `车牌号${repeated}重复，请修改后再提交`)
  // Asked only after the checks above, so a submission refused there starts no approval.
  const auditFlowId = needsApprover
    ? registrationRequests[content.kind].ask(contractOf(task), call, pageOfTask(task, content.kind, 'view'))
    : undefined
  const registration = registrations.insert({
    ...content,
    taskId: task.id,
    createTime: nowText(),
    auditFlowId,
  })
  // Without an approver no later decision would store the plates, so they are stored at once.
  if (!needsApprover) storePlates(registration)
}

const hasPictures = (files: api.AttachmentRecord[]) => files.length > 0 && files.length <= api.mostPapers

/** Refuses a month that doesn't exist, and missing pictures. */
function checkPapers(month: string, ...papers: api.AttachmentRecord[][]) {
  // The form gives only a month, so '-01' completes it to a date that can be checked. Every list
  // of pictures needs at least one and at most `mostPapers`.
  refuseUnless(api.isValidBdsDate(`${month}-01`) && papers.every(hasPictures), '登记信息有误')
  papers.flat().forEach(({ url }) => requireFile(url))
}

const vinsIn = (groups: { vins: api.TaskVin[] }[]) => groups.flatMap(one => one.vins).map(one => one.truckVin)

serve(api.saveInsuranceRegister, salesForce, (policies, call) => {
  const task = ownTask(policies, call)
  refuseWrong(api.policyChecks(policies))
  const insurers = dmsDictionaries.get('insuranceCompany')!.map(one => one.dicValue)
  for (const { insuranceName, insuranceStartDate, attachments } of policies) {
    refuseUnless(insurers.includes(insuranceName), '请选择保险公司')
    checkPapers(insuranceStartDate, attachments)
  }
  register(task, { kind: 'insurance', vins: vinsIn(policies), policies }, call)
})

serve(api.saveBdsRegister, salesForce, (groups, call) => {
  const task = ownTask(groups, call)
  refuseWrong(api.beidouChecks(groups))
  for (const one of groups) checkPapers(one.bdsStartDate, one.driverAttachments, one.bdsAttachments)
  register(task, { kind: 'beidou', vins: vinsIn(groups), groups }, call)
})

/**
 * Gives pairs of VIN and plate, whose order the readers below depend on. The orders of these two
 * contracts are all 待签收, a state in which the demo orders have a VIN.
 */
const demoLicences = () =>
  [demoContractIds.onTheRoad, demoContractIds.fetched].flatMap(id =>
    ordersOf({ id }).map(({ vin }) => [vin!, demoPlate(vin!, contracts.get(id)!)]),
  )
const readDrivingLicence = demoPictures('行驶证', demoLicences)
const readCertificate = demoPictures('道路运输证', () =>
  demoLicences().map(values => [...values, daysAgo(0).slice(0, 10)]),
)

serve(api.queryTransportInfo, salesForce, ({ uploadUrlList }) =>
  uploadUrlList.map(url => {
    // An unreadable picture gives an entry with undefined fields, so the answers keep the
    // positions of the URLs.
    const [vin, carNumber, bdsDate] = readCertificate(url) ?? []
    return { vin, carNumber, bdsDate }
  }),
)
serve(api.queryVehicleInfo, salesForce, ({ url }) => {
  const [vin, plateNo] = readDrivingLicence(url) ?? []
  return { frontInfo: { vin, plateNo } }
})

/** Whether the truck's data agree with its pictures, which are read again here. */
function agreesWithPictures(truck: api.BeidouVinBooking) {
  const { vin, carNumber, bdsStartDate, bdsAttachments, driverAttachments } = truck
  const licences = driverAttachments.map(({ url }) => readDrivingLicence(url))
  // Without an operating licence only the VIN is compared, and a driving licence that can't be
  // read counts as disagreement.
  if (truck.operateLicense === api.operateLicenses.no) return licences.every(read => read?.[0] === vin)
  // Certificates must be readable and match VIN, plate and date exactly. An unreadable driving
  // licence is tolerated here, but one that reads differently isn't.
  return (
    bdsAttachments.every(({ url }) => isEqual(readCertificate(url), [vin, carNumber, bdsStartDate])) &&
    licences.every(read => !read || isEqual(read, [vin, carNumber]))
  )
}

serve(api.saveOrSubmitBeiDouDataApproval, salesForce, (submission, call) => {
  const { registrationType, notOperateLicenseReason, bookingNewDTOList: trucks } = submission
  const { all, none } = api.registrationTypeMap
  const task = ownTask(trucks, call)
  const vins = trucks.map(one => one.vin)

  for (const [index, truck] of trucks.entries()) {
    const isLicensed = truck.operateLicense !== api.operateLicenses.no
    // `all` refuses a truck without a licence and `none` a truck with one; any other type accepts
    // both.
    refuseUnless(registrationType !== (isLicensed ? none : all), `信息${index + 1}与登记方式不符`)
    refuseUnless(isLicensed || notOperateLicenseReason.trim(), '请填写不办理运营证的原因')
    // A licensed truck needs plate, full date and certificate pictures, while its driving licence
    // pictures are optional. For an unlicensed truck those are the only ones required.
    const isComplete = isLicensed
      ? truck.carNumber.trim() && api.isValidBdsDate(truck.bdsStartDate) && hasPictures(truck.bdsAttachments)
      : hasPictures(truck.driverAttachments)
    refuseUnless(truck.vin && isComplete, `信息${index + 1}的信息不完整，请完善后再提交`)
    for (const { url } of [...truck.bdsAttachments, ...truck.driverAttachments]) requireFile(url)
  }
  // Except for `all`, a submission has to cover every open truck. With A, B, C open and A, C
  // submitted, B is missing and the whole submission is refused.
  const missing = registrationType === all ? [] : openVins(task, 'beidou').filter(vin => !vins.includes(vin))
  refuseUnless(!missing.length, `缺少车架号：${missing.join('、')}`)

  // One truck changed by hand or differing from its pictures sends the whole submission to an
  // approver.
  const needsApprover = trucks.some(truck => truck.isManualModify || !agreesWithPictures(truck))
  register(task, { kind: 'beidou', vins, trucks, notOperateLicenseReason }, call, needsApprover)
})
