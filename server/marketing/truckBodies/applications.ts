/*
 * Serves the applications of dealers for truck bodies, which pass two approval requests: one for
 * the form (`flowOneId`) and, after it has passed, one for the photos (`flowTwoId`). Operations
 * check what was sent, store the body and start a request. From then on the requests lead:
 * `followRequests` hears of each decision, logs it and derives the body's status from it. Whoever
 * changes a body must therefore store his fields first and start or decide the request in the
 * right order, as following it overwrites status and verdicts.
 */
import dayjs from 'dayjs'
import { pick } from 'es-toolkit'
import { signedIn } from '@/api/audience'
import { dealers } from '@/api/marketing/scanVerification'
import * as api from '@/api/marketing/van'
import { asCode } from '@/utils/asCode'
import { currentStep, type Approval } from '@server/core/approvalFlow'
import { approvalKind, approvals, approvalWatchers, decide } from '@server/core/approvals'
import { actTypes } from '@server/core/approvers'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { dmsDictionaries } from '@server/core/dictionaries'
import { requireFile } from '@server/core/files'
import { pageOf } from '@server/core/lists'
import { operationLog } from '@server/core/operationLog'
import { steps, visible } from '@server/core/records'
import { statusChanged, refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import { newestFirst } from '@server/marketing/contracts/contracts'
import { refusalOf, refusedBecause, todosAbout } from '@server/office/todos'
import {
  applicationRequest,
  bodies,
  everyVerdict,
  kinds,
  photoRequest,
  stepStatuses,
  type TruckBody,
} from './records'

/**
 * Dealers see their own organisation's bodies, and reviewers see them all. The two request ids let
 * `readableBy` also admit somebody who takes part in a request, such as a person it was
 * transferred to.
 */
const seen = visible(
  bodies,
  '上装申请',
  ({ orgId }, call) => orgId === call.org.id || isIn(api.bodyReviewers, call),
  ({ flowOneId, flowTwoId }) => [flowOneId, flowTwoId],
)

const { returned, review, photos, photoReview, photoRecheck, collection, collected } = api.bodyStatuses

const waitsForDealer = ({ flowOneStatus }: TruckBody) =>
  flowOneStatus === returned || flowOneStatus === photos

/**
 * The photo request counts as soon as there is one. Before that, a body that waits for its first
 * photos falls back to the request for the form.
 */
const lastRequestOf = ({ flowOneId, flowTwoId }: TruckBody) => approvals.get(flowTwoId ?? flowOneId)!

/**
 * The reason is shown just while the dealer has to act, so it disappears once he has sent his
 * correction.
 */
const answerOf = (body: Stored<TruckBody>) => ({
  ...body,
  rejectedReason: waitsForDealer(body) ? refusalOf(lastRequestOf(body)) : undefined,
})

serve(api.applyList, api.bodyPeople, ({ flowOneStatus = '', ...page }, call) => {
  // Status 0 is a real filter, for applications sent back, so "no filter" is tested as an empty
  // string and not by truthiness.
  const found = seen(call).all(one => flowOneStatus === '' || one.flowOneStatus === flowOneStatus)
  return pageOf(newestFirst(found), page, answerOf)
})

serve(api.getApplyDetails, signedIn, ({ id }, call) => answerOf(seen.readableBy(call).need(id)))

// Only the dealer's to-dos are declared here. Reviewers have theirs from the requests.
todosAbout(bodies, (some, member) =>
  some
    .filter(one => waitsForDealer(one) && one.applicantId === member.id)
    .map(one => {
      // Just two statuses get here, and the one for a returned application is 0. The title can
      // therefore tell them apart by whether the status is truthy.
      const { id, vin, flowOneStatus } = one
      const request = lastRequestOf(one)
      // The wait began with the last decision on the request. The to-do is dated from it and due
      // 30 days later.
      const decided = request.log.at(-1)!.time
      return {
        bizNo: `SZ${id}`,
        bizTypeDesc: '上装管理',
        title: `${flowOneStatus ? '上装照片待提交' : '上装申请被驳回'}：${vin}${refusedBecause(request)}`,
        appUrl: `/marketing/van/topManager/apply?id=${id}`,
        submitted: decided,
        due: dayjs(decided).add(30, 'day'),
      }
    }),
)

// The status and the history of a truck body follow from its two requests.

const entryOf = ({ step, act, name, comment, time }: Approval['log'][number], kind: string) => ({
  operateContent: act === 'submitted' ? `提交${kind}` : `${step}${actTypes[act].operTypeDesc}`,
  operatorName: name,
  remark: comment,
  operateTime: time,
})

/**
 * The decisions with which a demo request was made, all at the time of its creation. Later decisions are logged when
 * they are made.
 */
const demoDecisionsOf = (approval?: Approval) =>
  approval?.log.filter(task => task.time === approval.createTime) ?? []

/**
 * Keeps truck bodies and their history up to date with one of their two requests, whose id stands in `field`. Returns the
 * function that starts a request.
 */
function followRequests(
  name: keyof typeof kinds,
  field: 'flowOneId' | 'flowTwoId',
  changesAfter: (approval: Approval) => Partial<TruckBody>,
) {
  const kind = kinds[name]
  const log = operationLog(
    api.bodyLogs[name],
    (id, call) => seen.readableBy(call).need(id),
    () =>
      bodies.all().flatMap(body =>
        demoDecisionsOf(approvals.get(body[field])).map(task => ({
          busiId: body.id,
          ...entryOf(task, kind),
        })),
      ),
  )
  // Takes the last entry of the request's log as the news, so it has to run once after each step.
  // Writing the request's id into `field` is what links a new request to its body.
  function follow(id: number, approval: Stored<Approval>) {
    const task = approval.log.at(-1)!
    const entry = entryOf(task, kind)
    log(id, task, entry.operateContent, entry)
    bodies.update(id, { [field]: approval.id, ...changesAfter(approval) })
  }
  approvalWatchers.push(approval => {
    // Both calls of `followRequests` add a watcher, and the kind keeps each to its own requests. A
    // request that was replaced by a newer one no longer matches any body, so it can't change one.
    const body = approval.kind === kind && bodies.find(one => one[field] === approval.id)
    if (body) follow(body.id, approval)
  })
  const { start } = approvalKind(kind, {})
  // A new request can't be found by the watcher, as no body holds its id yet. It is followed here
  // by hand.
  return (id: number, request: Parameters<typeof start>[0]) => follow(id, start(request))
}

/**
 * While a request waits, its current step decides the status. A rejected one has no step that maps
 * to a status, so `otherwise` applies: back to `returned` for the form, or to `photos`.
 */
const statusOf = (approval: Approval, passed: number, otherwise: number) =>
  approval.state === 'passed' ? passed : (stepStatuses[currentStep(approval)?.name ?? ''] ?? otherwise)

const askAboutApplication = followRequests('application', 'flowOneId', approval => ({
  flowOneStatus: statusOf(approval, photos, returned),
}))

// A request that has passed a step has no verdicts of its own. All photos are good then.
const askAboutPhotos = followRequests('photos', 'flowTwoId', approval => ({
  flowOneStatus: statusOf(approval, collection, photos),
  refusedAt: undefined,
  ...(approval.state !== 'waiting' && everyVerdict()),
  ...(approval.log.at(-1)!.act === 'passed' && everyVerdict(1)),
}))

/**
 * Each entry lists the statuses from which a step may start and the one it leads to. The target is
 * provisional: photos refused at the recheck are set to `photoReview` here, and following the new
 * request then corrects this to `photoRecheck`.
 */
const step = steps(bodies, 'flowOneStatus', {
  resubmit: [[returned], review],
  sendPhotos: [[photos], photoReview],
})

/**
 * An empty field stays empty and is judged by the caller, as some files are optional. Anything
 * else must be a file that the server has.
 */
const checkedPhoto = (sent = '') => sent && requireFile(sent)

function formOf(sent: api.QualityApply) {
  refuseWrong(api.applicationChecks(sent))
  const { type, height = '', auditorUserId = '' } = sent
  // Dictionary ids are compared as text, since the form sends them as strings.
  const entry = (dictionary: string, id?: string) =>
    dmsDictionaries.get(dictionary)!.find(one => String(one.id) === id)
  const auditor = dmsDictionaries.entryOf('truck_load_auditor', auditorUserId)
  refuseUnless(entry('truck_container_config_one', type), '请选择上装类型')
  // The height may be left out. An unknown one has no parent, which becomes the text "undefined"
  // and matches no type, so it is refused as well.
  refuseUnless(
    !height || String(entry('truck_container_config_two', height)?.parentId) === type,
    '上装高度与类型不符',
  )
  refuseUnless(!auditorUserId || auditor, '审核人不存在')
  // Just these fields are taken over, so a status, verdicts or request ids in the form never reach
  // the stored body. The auditor's organisation comes from the dictionary and not from the sender.
  return {
    ...pick(sent, ['month', 'containerProductionLocation', 'factoryName', 'telephone', 'type']),
    vin: asCode(sent.vin),
    height,
    auditorUserId,
    auditorOrgId: auditor?.remark,
    loadLetter: checkedPhoto(sent.loadLetter),
  }
}

/**
 * Expects the number as `formOf` returns it, normalised, because it is compared exactly. Another
 * organisation may apply for the same truck, and so may this one once the earlier application is
 * `collected`.
 */
function refuseSecondApplication(vin: string, { org }: Call) {
  const isOpen = (one: TruckBody) =>
    one.vin === vin && one.orgId === org.id && one.flowOneStatus !== collected
  refuseUnless(!bodies.find(isOpen), '该车辆已有上装申请，请勿重复申请')
}

serve(api.postApply, dealers, (sent, call) => {
  const { member, org } = call
  const form = formOf(sent)
  refuseSecondApplication(form.vin, call)
  const body = bodies.insert({
    ...form,
    flowOneStatus: review,
    source: 2,
    createTime: nowText(),
    orgId: org.id,
    orgName: org.name,
    applicantId: member.id,
  })
  // The body has to be stored before this, since the request is built from it and its id is needed
  // to write `flowOneId` back.
  askAboutApplication(body.id, applicationRequest(body))
})

/** Refuses a form that was opened before a colleague sent his correction. */
const refuseOutdated = (sent: api.QualityApply, { flowOneId, flowTwoId }: TruckBody) =>
  refuseUnless(sent.flowOneId === flowOneId && sent.flowTwoId === flowTwoId, statusChanged, 409)

serve(api.resubmit, dealers, (sent, call) => {
  const before = seen(call).need(sent.id)
  // The status alone wouldn't do. After a second rejection it is `returned` again, but the body
  // then holds another request id than the old form.
  refuseOutdated(sent, before)
  const form = formOf(sent)
  if (form.vin !== before.vin) refuseSecondApplication(form.vin, call) // there may be two older applications for the same truck
  // The sender becomes the applicant, so the to-do after another rejection goes to him and not to
  // the colleague who applied first.
  const body = step.resubmit(before, { ...form, applicantId: call.member.id })
  askAboutApplication(body.id, applicationRequest(body))
})

/** Sends the photos of a finished truck body to their review, for the first time or after a refusal. */
for (const operation of [api.subPhoto, api.skipPhoto])
  serve(operation, dealers, (sent, call) => {
    const before = seen(call).need(sent.id)
    refuseOutdated(sent, before)
    const changes: Partial<TruckBody> = {
      applicantId: call.member.id,
      marketingReviewPhoto: checkedPhoto(sent.marketingReviewPhoto),
      qualityReviewPhoto: checkedPhoto(sent.qualityReviewPhoto),
    }
    for (const photo of api.truckPhotoFields) {
      changes[photo] = checkedPhoto(sent[photo])
      // The photo called `others` is the one that may be missing.
      refuseUnless(changes[photo] || photo === 'others', `请上传${api.truckPhotos[photo]}照片`)
      // Verdicts stay with unchanged photos. If one of them is replaced, just its own verdict is
      // cleared, and what the dealer sent as a verdict isn't looked at.
      if (changes[photo] !== before[photo]) changes[api.verdictOf(photo)] = undefined
    }
    const body = step.sendPhotos(before, changes)
    // `body` still carries `refusedAt` from the last refusal here, and following the new request
    // clears it. The request must be built before that.
    askAboutPhotos(body.id, photoRequest(body))
  })

serve(api.rejectPhoto, signedIn, (sent, call) => {
  const { id, flowTwoId, flowOneStatus } = seen.readableBy(call).need(sent.id)
  refuseUnless([photoReview, photoRecheck].includes(flowOneStatus), statusChanged, 409)
  // A form without a request id is taken as meant for the present request. One with an older id
  // judged photos that have since been replaced.
  refuseUnless((sent.flowTwoId ?? flowTwoId) === flowTwoId, '照片已重新提交，请重新审核', 409)
  // A photo without a verdict counts as good, so a reviewer needs to mark just the bad ones.
  const refused = api.truckPhotoFields.filter(photo => (sent[api.verdictOf(photo)] ?? 1) !== 1)
  const faults = refused.map(photo => `${api.truckPhotos[photo]}不通过`).join('、')
  // Empty parts drop out. A bad number plate photo of the chassis with the remark "反光" gives
  // "车架号不通过；反光", and without a remark there is no trailing "；".
  const comment = [faults, sent.remark].filter(Boolean).join('；')
  decide(flowTwoId, call.member.domainAccount, 'reject', { comment })
  // This has to come after `decide`, because following the rejection clears the verdicts and
  // `refusedAt`. `flowOneStatus` was read before the decision, so it still names the step that
  // refused, to which the new photos return.
  bodies.update(id, { ...pick(sent, api.truckPhotoFields.map(api.verdictOf)), refusedAt: flowOneStatus })
})
