import { signedIn } from '@/api/audience'
import { tripStatus } from '@/api/office/trip'
import {
  getFollowerList,
  getFollowingTripSummaryList,
  getMyFollowingList,
  getMyTripSummaryList,
  type TripSummary,
  type TripSummaryQuery,
} from '@/api/office/tripSummary'
import { hoursOf } from '@server/clockIn/clocks'
import type { Stored } from '@server/core/database'
import { finds, latestBy, pageOf } from '@server/core/lists'
import { isWorking, members, users, type Member } from '@server/core/people'
import { serve } from '@server/core/serve'
import { convertDuePlans } from './plans'
import { namesOf, tripDays, tripMatters, type Matter } from './records'

/** Plays the AI model that sums up a day. */
function sumUp(matters: Matter[]) {
  const done = matters.filter(one => one.status === tripStatus.submitted).length
  return [
    `当天行程事项 **${matters.length}** 项，已完成 **${done}** 项：`,
    matters.map(one => `- ${subjectOf(one)}：${one.workSummaryRemark || '尚未填写小结'}`).join('\n'),
  ].join('\n\n')
}

const subjectOf = (matter: Matter) => matter.extCode1 || matter.workBrief || namesOf(matter).matterTypeName

/** A summary for each day with a clock-in or a matter, the latest first. */
function summariesOf({ id: memberId, name }: Stored<Member>): TripSummary[] {
  convertDuePlans()
  const all = tripMatters.all(one => one.memberId === memberId && one.status !== tripStatus.discarded)
  return tripDays
    .all(day => day.memberId === memberId)
    .sort(latestBy('date'))
    .flatMap(({ id, date, clocks }) => {
      const matters = all.filter(one => one.calendarId === id)
      if (!clocks.length && !matters.length) return []
      const [signIn, signOut] = clocks
      return {
        employeeName: name,
        submitDate: date,
        signInTime: signIn?.time,
        ...(signOut && { signOutTime: signOut.time, workHours: hoursOf(clocks) }),
        workScheduleList: matters.map(one => ({
          matterTypeName: namesOf(one).matterTypeName,
          signInfo: `${(one.clocks[0]?.time ?? one.planStartTime).slice(11, 16)} ${subjectOf(one)}`,
        })),
        aiSummary: sumUp(matters),
      }
    })
}

/** Plays who follows whose work: two of three colleagues follow each other. */
const followedBy = ({ id, orgId }: Stored<Member>) =>
  members.all(
    other => isWorking(other) && other.orgId === orgId && other.id !== id && (other.id + id) % 3 !== 0,
  )

const personRow = ({ workNo, name: employeeName, userId }: Stored<Member>) => ({
  workNo,
  employeeName,
  avator: users.get(userId)!.avatar,
})

function search(summaries: TripSummary[], { startDate, endDate, keyword }: TripSummaryQuery) {
  return summaries.filter(
    ({ submitDate, aiSummary, workScheduleList }) =>
      submitDate >= startDate &&
      submitDate <= (endDate || submitDate) &&
      finds(keyword, aiSummary, ...workScheduleList.map(one => one.signInfo)),
  )
}

serve(getMyTripSummaryList, signedIn, (query, { member }) => ({
  list: pageOf(search(summariesOf(member), query), query).list,
}))
serve(getFollowingTripSummaryList, signedIn, (query, { member }) => {
  const people = followedBy(member).filter(({ workNo }) => !query.workNo || workNo === query.workNo)
  const summaries = people.flatMap(summariesOf).sort((a, b) => b.submitDate.localeCompare(a.submitDate))
  return { list: pageOf(search(summaries, query), query).list }
})
serve(getMyFollowingList, signedIn, (_, { member }) => followedBy(member).map(personRow))
serve(getFollowerList, signedIn, (_, { member }) => followedBy(member).map(personRow))
