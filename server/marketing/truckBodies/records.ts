/*
 * Stores the truck bodies, builds their two approval requests and seeds one demo body for each
 * status. The application request asks for review and production, the photo request for one or two
 * checks of the photos. Each seeded body gets its requests already decided as far as its status
 * implies, so the status and the open step of a request must stay in line. The dictionary entries
 * added on loading are the ones that the demo bodies look up for their type and height.
 */
import { mapValues } from 'es-toolkit'
import {
  bodyStatuses,
  photoNames,
  truckPhotoFields,
  truckPhotos,
  verdictOf,
  type QualityApply,
  type Verdicts,
} from '@/api/marketing/van'
import { decided, newApproval, openTasks, type Approval } from '@server/core/approvalFlow'
import { approvals, seedsWithRequests } from '@server/core/approvals'
import { cast, orgs } from '@server/core/cast'
import { collection, newId, type Stored } from '@server/core/database'
import { backdated } from '@server/core/demoApprovals'
import { dmsDictionaries } from '@server/core/dictionaries'
import { demoPhoto } from '@server/core/files'
import { members } from '@server/core/people'
import { daysAgo } from '@server/marketing/contracts/demo'
import { reviewerId } from '@server/stations/headquarters'
import { demoVin } from '@server/trucks/trucks'

const heights = { 自卸式: ['0.8米', '1.2米', '1.5米'], 仓栅式: ['2.2米', '2.5米'], 厢式: ['2.6米', '2.8米'] }
const auditors = [cast.factoryClerk, cast.salesAssistant, cast.northSalesperson]

// Each height names its type as parent, so 1.2米 is an entry below 自卸式. A height used under two
// types would appear twice with the same code.
dmsDictionaries.add({
  truck_container_config_one: Object.keys(heights).map(type => [type, type]),
  truck_container_config_two: Object.entries(heights).flatMap(([type, all]) =>
    all.map((height): [string, string, { dicDesc: string; parent: [string, string] }] => [
      height,
      height,
      { dicDesc: height, parent: ['truck_container_config_one', type] },
    ]),
  ),
  truck_load_photo: Object.entries({ loadLetter: photoNames.loadLetter, ...truckPhotos }).map(
    ([field, name]) => [demoPhoto(`示例：${name}`), field],
  ),
  truck_load_auditor: auditors.map(({ userId, name, orgId }) => [userId, name, { remark: String(orgId) }]),
})

export interface TruckBody extends QualityApply {
  /**
   * Compared with `<` and `>=` here and in the random work, so the numbers must follow the order
   * of the process.
   */
  flowOneStatus: number
  createTime: string
  orgId: number
  applicantId: number
  /** The status in which photos were refused. The next photos return there. */
  refusedAt?: number
}

/** The statuses in which people decide, by the names of their steps. */
export const stepStatuses: Record<string, number> = {
  上装申请审核: bodyStatuses.review,
  上装生产确认: bodyStatuses.production,
  上装照片审核: bodyStatuses.photoReview,
  上装照片复核: bodyStatuses.photoRecheck,
}
export const kinds = { application: '上装申请', photos: '上装照片' }

const request = (
  { id, vin, applicantId }: Stored<TruckBody>,
  kind: string,
  steps: Record<string, (string | number)[]>,
) => ({
  title: `${kind}：${vin}`,
  applicant: members.get(applicantId)!,
  steps,
  data: {},
  appUrl: `/marketing/van/topManager/apply?id=${id}`,
})

export function applicationRequest(body: Stored<TruckBody>) {
  // The chosen auditor is matched by user id as text. Without a match the step goes to the role
  // name 销售助理 instead of a member id, as happens for the demo bodies, which have no
  // `auditorUserId`.
  const auditor = auditors.find(one => String(one.userId) === body.auditorUserId)
  return request(body, kinds.application, {
    上装申请审核: [auditor?.memberId ?? '销售助理'],
    上装生产确认: [reviewerId()],
  })
}

/**
 * Photos refused at the recheck skip the first check: spreading `false` adds no step, so the new
 * request opens directly at 上装照片复核. After any other refusal, or none, both steps are asked in this
 * order.
 */
export const photoRequest = (body: Stored<TruckBody>) =>
  request(body, kinds.photos, {
    ...(body.refusedAt !== bodyStatuses.photoRecheck && { 上装照片审核: [cast.factoryClerk.memberId] }),
    上装照片复核: [reviewerId()],
  })

/** The same verdict for every photo. Without one, the stored verdicts are cleared. */
export const everyVerdict = (verdict?: number): Verdicts =>
  Object.fromEntries(truckPhotoFields.map(photo => [verdictOf(photo), verdict]))

type Decision = [act: 'completion' | 'reject', comment: string]
const refusal: Decision = ['reject', '上装函不清晰']
const pass: Decision = ['completion', '同意']
/**
 * Two approvals are the most a request can take, so larger counts are cut to two. A count of 0
 * leaves the request at its first step, and 1 moves it to the second. Callers subtract status
 * numbers to get the count, which works while the statuses of neighbouring steps differ by one.
 */
const passes = (count: number) => [pass, pass].slice(0, count)

/** Stores a demo request with its decisions, which have no effects. */
function insertRequest(request: Approval, decisions: Decision[], time: string) {
  // Each decision is made by the first open task of the approval that the previous decision left
  // behind, so there must be an open task for every decision passed in.
  const approval = decisions.reduce(
    (before, [act, comment]) => decided(before, openTasks(before)[0].account, act, { comment }),
    request,
  )
  return approvals.insert(backdated(approval, time)).id
}

/** Demo records, one in each status. */
export const bodies = collection<TruckBody>('truckBodies', () =>
  Object.values(bodyStatuses).map(status => {
    // Later statuses get older applications. Status 5, for instance, gives an application 16 days
    // old and a photo request 5 days old, so the photos always follow the application.
    const createTime = daysAgo(1 + status * 3)
    const body: Stored<TruckBody> = {
      id: newId(),
      flowOneStatus: status,
      createTime,
      source: 2,
      orgId: orgs.dealer.id,
      orgName: orgs.dealer.name,
      applicantId: cast.serviceAdvisor.memberId,
      vin: demoVin(200 + status),
      month: daysAgo(70).slice(0, 7),
      containerProductionLocation: '岚川市东城区',
      factoryName: '岚川宏达专用车厂',
      telephone: '13900139200',
      type: String(dmsDictionaries.entryOf('truck_container_config_one', '自卸式')!.id),
      height: String(dmsDictionaries.entryOf('truck_container_config_two', '1.2米')!.id),
      loadLetter: demoPhoto(photoNames.loadLetter),
      ...(status >= bodyStatuses.photoReview && mapValues(truckPhotos, demoPhoto)),
      ...(status >= bodyStatuses.photoRecheck && everyVerdict(1)),
    }
    // The requests are built from the finished body, since they need its id and VIN, and their ids
    // are added afterwards. A returned body gets a single refusal at the first step instead of a
    // count of approvals.
    return {
      ...body,
      flowOneId: insertRequest(
        newApproval(kinds.application, applicationRequest(body)),
        status === bodyStatuses.returned ? [refusal] : passes(status - bodyStatuses.review),
        createTime,
      ),
      ...(status >= bodyStatuses.photoReview && {
        flowTwoId: insertRequest(
          newApproval(kinds.photos, photoRequest(body)),
          passes(status - bodyStatuses.photoReview),
          daysAgo(status),
        ),
      }),
    }
  }),
)
seedsWithRequests.push(bodies)
