/*
 * Answers the app's queries for trip summaries and for who follows whom. Nothing is stored:
 * summaries are computed from a member's id and the date, so repeated queries on the same day
 * agree and paging stays consistent. Following is likewise computed from two members' ids. Both
 * summary lists are filtered by the same search and then cut into pages.
 */
import dayjs from 'dayjs'
import { signedIn } from '@/api/audience'
import {
  getFollowerList,
  getFollowingTripSummaryList,
  getMyFollowingList,
  getMyTripSummaryList,
  type TripSummary,
  type TripSummaryQuery,
} from '@/api/tripSummary'
import { now } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { members, users, type Member } from '@server/core/people'
import { serve } from '@server/core/serve'

const visits = [
  { customer: '恒远物流有限公司', result: '确认 3 台牵引车的配置，下周报价' },
  { customer: '北岭砂石运输车队', result: '反映油耗偏高，已约服务站检测' },
  { customer: '澄湾港务集团有限公司', result: '年底有 10 台换车计划' },
  { customer: '泰田物流有限公司', result: '试驾体验良好，关注金融方案' },
]

/**
 * Counted in calendar days. Weekends drop out afterwards, which leaves 16 to 18 summaries.
 */
const daysKept = 24

/** One for each working day before today. */
const summariesOf = ({ id, name }: Stored<Member>): TripSummary[] =>
  Array.from({ length: daysKept }, (_, ago) => dayjs(now()).subtract(ago + 1, 'day'))
    .filter(day => day.day() % 6 !== 0)
    .map(day => {
      const submitDate = day.format('YYYY-MM-DD')
      // Two neighbouring entries, wrapping round at the end. For id 101 on the 7th, 108 % 4 is 0,
      // which gives the first two customers.
      const seen = [0, 1].map(offset => visits[(id + day.date() + offset) % visits.length])
      // For id 101 on the 7th, 108 % 9 is 0, so that summary has no sign-in, sign-out or hours.
      const forgotToSignOut = (id + day.date()) % 9 === 0
      return {
        employeeName: name,
        submitDate,
        ...(!forgotToSignOut && {
          signInTime: `${submitDate} 08:42:00`,
          signOutTime: `${submitDate} 18:12:00`,
          workHours: 9.5,
        }),
        workScheduleList: seen.map(({ customer }, index) => ({
          matterTypeName: '客户拜访',
          signInfo: `${index ? '14:05' : '09:30'} ${customer}`,
        })),
        aiSummary: [
          `当天拜访客户 **${seen.length}** 家：`,
          seen.map(({ customer, result }) => `- ${customer}：${result}`).join('\n'),
          '> 建议三天内再次联系，确认报价。',
        ].join('\n\n'),
      }
    })

/** Whoever gets copies of somebody's work matters follows them. Colleagues do so in turn. */
const follows = (follower: Stored<Member>, other: Stored<Member>) =>
  follower.orgId === other.orgId && follower.id !== other.id && (follower.id + other.id) % 3 !== 0

/**
 * The rule is symmetric: 101 and 102 follow each other (203 % 3 is 2), 101 and 103 do not (204 % 3
 * is 0). Here, unlike in the list of followers, members without a work status are left out.
 */
const followedBy = (member: Stored<Member>) =>
  members.all(other => other.workStatus && follows(member, other))

const follower = ({ workNo, name: employeeName, userId }: Stored<Member>) => ({
  workNo,
  employeeName,
  avator: users.get(userId)!.avatar,
})

function search(summaries: TripSummary[], { startDate, endDate, keyword }: TripSummaryQuery) {
  // Dates are compared as text, which works because year, month and day have fixed widths. Both
  // ends are included. Without an end date each summary is compared with its own date, so there is
  // no upper limit; an empty keyword matches everything.
  return summaries.filter(
    ({ submitDate, aiSummary, workScheduleList }) =>
      submitDate >= startDate &&
      submitDate <= (endDate || submitDate) &&
      [aiSummary, ...workScheduleList.map(one => one.signInfo)].some(text => text.includes(keyword)),
  )
}

serve(getMyTripSummaryList, signedIn, (query, { member }) => ({
  list: pageOf(search(summariesOf(member), query), query).list,
}))
serve(getFollowingTripSummaryList, signedIn, (query, { member }) => {
  const people = followedBy(member).filter(({ workNo }) => !query.workNo || workNo === query.workNo)
  // Joined person by person, so the days must be sorted again, newest first, before a page is cut.
  // One's own list is already in that order.
  const summaries = people.flatMap(summariesOf).sort((a, b) => b.submitDate.localeCompare(a.submitDate))
  return { list: pageOf(search(summaries, query), query).list }
})
serve(getMyFollowingList, signedIn, (_, { member }) => followedBy(member).map(follower))
serve(getFollowerList, signedIn, (_, { member }) =>
  members.all(other => follows(other, member)).map(follower),
)
