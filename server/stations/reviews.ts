/*
 * Keeps the reviews of stations and derives scores, grades and star icons from them. The
 * satisfaction in a review gives its score, and the mean of these is the score of the station.
 * Staff submit one review for an order and may append to it later; signed-in users read the
 * reviews, count them by grade and like them. An empty phone number marks a review as anonymous,
 * which decides what may be told about its order.
 */
import dayjs from 'dayjs'
import { mapValues, meanBy, range, xor } from 'es-toolkit'
import { serviceStaff, signedIn } from '@/api/audience'
import { customerComments, doneStatuses } from '@/api/serviceStation/serviceOrder'
import * as api from '@/api/serviceStation/station'
import { maskMiddle } from '@/utils/format'
import { now, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { demoPhoto, requireFile } from '@server/core/files'
import { latestFirst, pageOf } from '@server/core/lists'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { route, serve, type Call } from '@server/core/serve'
import { demoOrderId, demoStations } from '@server/serviceStation/serviceOrder/cast'
import { seenOrders, serviceOrders } from '@server/serviceStation/serviceOrder'
import { stations } from './stations'

/**
 * `orderId` is missing in seeded reviews that belong to no order; a review submitted by staff
 * carries it.
 */
interface Review extends api.Rating {
  stationId: number
  orderId?: number
  /** Empty in an anonymous review. */
  userPhone: string
  /**
   * Later additions to the review, joined by line breaks.
   */
  appendEvaluation?: string
  pictures: string[]
  createTime: string
  /** The ids of the users who like the review. */
  likedBy: number[]
}

/**
 * Pairs of a satisfaction and a text. The satisfaction must stand in `api.satisfactions`, because
 * `scoreOf` goes by its index there; an unknown one has the index -1 and would score 120.
 */
const opinions = [
  ['非常满意', '师傅半小时就到了，技术过硬，当天就能继续跑活。'],
  ['满意', '配件齐全，收费明白，休息室也干净。'],
  ['非常满意', '夜里报修也有人接，问题一次解决。'],
  ['一般', '修得还行，就是排队等得有点久。'],
  ['满意', '保养做得仔细，还帮忙检查了制动。'],
  ['不满意', '配件等了两天，耽误了运输。'],
]

/**
 * A station whose id is divisible by 11 gets twelve reviews, the others two to six: station 41
 * gets 2 + 41 % 5 = 3. They are 1, 7, 13 days old and so on.
 */
export const reviews = collection<Review>('stationReviews', () =>
  stations.all().flatMap(({ id: stationId }) =>
    range(stationId % 11 === 0 ? 12 : 2 + (stationId % 5)).map(index => {
      // The station's id shifts the start, so that neighbouring stations differ. Station 41 begins
      // at (0 + 8) % 6 = 2, the third opinion, and goes on from there.
      const [maintenanceResult, finalEvaluation] = opinions[(index + (stationId % 11)) % opinions.length]
      return {
        stationId,
        orderId: index || !demoStations.includes(stationId) ? undefined : demoOrderId('paid', stationId),
        userPhone: String(13_857_200_000 + stationId * 131 + index * 1207),
        hasMaterial: maintenanceResult === '不满意' ? 'N' : 'Y',
        rescueArrivalTime: index % 2 ? '' : '小于2小时',
        maintenanceWaitTime: index % 2 ? '小于30分钟' : '',
        maintenanceTime: '合理完成',
        maintenanceResult,
        maintenanceResultReason: maintenanceResult === '不满意' ? '配件及时性' : '',
        finalEvaluation,
        pictures: [demoPhoto('维修现场')],
        createTime: dayjs(now())
          .subtract(index * 6 + 1, 'day')
          .format('YYYY-MM-DD 15:20:00'),
        likedBy: range(410, 410 + (index % 4)),
      }
    }),
  ),
)

/** The score of a review by the satisfaction in it: 100, 80, 60, 40 or 20. */
const scoreOf = ({ maintenanceResult }: Review) => 100 - 20 * api.satisfactions.indexOf(maintenanceResult)
/**
 * Finds anonymous reviews too. Taking the first is enough, as `getEvaluation` refuses a second
 * review of an order.
 */
const reviewOf = (orderId: number) => reviews.where('orderId', orderId).at(0)
/** The review of an order, unless it is anonymous: the order would tell whose it is. */
export function signedReviewOf(orderId: number) {
  const review = reviewOf(orderId)
  return review?.userPhone ? review : undefined
}
/**
 * The id may come as text from a request, hence the conversion before the strict comparison.
 */
const reviewsOf = (stationId: number | string) => reviews.all(one => one.stationId === Number(stationId))

/**
 * The mean of no reviews is NaN, which `||` turns into undefined. No real score is lost that way,
 * since the lowest is 20.
 */
export const stationScore = (stationId: number) =>
  Math.round(meanBy(reviewsOf(stationId), scoreOf)) || undefined

/**
 * GOOD takes 100 and 80, GENERAL 60, BAD 40 and 20, so these three don't overlap. NEWEST goes by
 * age and cuts across them.
 */
const isOfGrade: Record<api.ReviewGrade, (review: Review) => boolean> = {
  '': () => true,
  // The difference is in whole days, rounded down: a review is new until it is a full 30 days old.
  NEWEST: ({ createTime }) => dayjs(now()).diff(createTime, 'day') < 30,
  GOOD: review => scoreOf(review) > 60,
  GENERAL: review => scoreOf(review) === 60,
  BAD: review => scoreOf(review) < 60,
}

/** Whether an order's customer was satisfied, as its page says it. Nothing for an undecided or anonymous one. */
export function commentOn(orderId: number) {
  // An anonymous review gives the same result here as none at all, so the order's page doesn't
  // reveal that there is one.
  const review = signedReviewOf(orderId)
  if (!review || isOfGrade.GENERAL(review)) return
  return isOfGrade.GOOD(review) ? customerComments.satisfied : customerComments.dissatisfied
}

/** The address of a picture of five stars, of which the score lights some. */
export const gradeIcon = (score: number, { address }: Call) => address(`gradeIcon/${Math.round(score / 20)}`)

// Lights the stars whose index is below the number in the path. A score of 87 leads to
// gradeIcon/4, as 87 / 20 rounds to 4, and so to four lit stars.
route('get', 'gradeIcon/{stars}', http => {
  const star = (index: number) =>
    `<path transform="translate(${index * 18})" fill="${index < Number(http.req.param('stars')) ? '#f5a623' : '#d9dce3'}" d="m8 .5 2.3 5 5.4.6-4 3.7 1.1 5.4L8 12.5l-4.8 2.7 1.1-5.4-4-3.7 5.4-.6z"/>`
  // The fifth star starts at 4 * 18 = 72 and has 16 units of room, which makes the width of 88.
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="88" height="16">${range(5).map(star).join('')}</svg>`
  return http.body(picture, 200, { 'Content-Type': 'image/svg+xml' })
})

function answerOf(review: Stored<Review>, call: Call): api.StationEvaluation {
  // Takes the station and the order out of what is sent, since the order would tell whose review
  // it is. `fields` still holds the full phone number, so the masked one must follow the spread.
  const { stationId: _station, orderId: _order, pictures, likedBy, ...fields } = review
  return {
    ...fields,
    userPhone: maskMiddle(review.userPhone),
    userAvatar: '',
    score: scoreOf(review),
    compreEvaluateGradeIcon: gradeIcon(scoreOf(review), call),
    picUrls: pictures,
    praiseTimes: likedBy.length,
    isPraised: likedBy.includes(call.user.id),
  }
}

function reviewWith(id: number) {
  const review = reviews.get(id)
  refuseUnless(review, '评价不存在', 404)
  return review
}

serve(api.getEvaluationDetail, signedIn, ({ franchiseesId, userEvaluateGrade = '', ...page }, call) => {
  // `sort` works in place, here on the new array that `filter` has made.
  const found = reviewsOf(franchiseesId).filter(isOfGrade[userEvaluateGrade]).sort(latestFirst)
  return pageOf(found, page, review => answerOf(review, call))
})

// The object maps the name of each count to its grade, and `mapValues` puts the number of matching
// reviews in the grade's place.
serve(api.getEvaluateGradeCount, signedIn, ({ id }) =>
  mapValues(
    {
      allCount: '',
      newestCount: 'NEWEST',
      goodCount: 'GOOD',
      generalCount: 'GENERAL',
      badCount: 'BAD',
    } as const,
    grade => reviewsOf(id).filter(isOfGrade[grade]).length,
  ),
)

serve(api.getEvaluationLike, signedIn, ({ evaluationId }, { user }) => {
  // `xor` adds the user's id if it is missing and removes it if it is there: [410, 411] with 411
  // becomes [410]. The same request therefore likes a review and takes the like back.
  const likedBy = xor(reviewWith(evaluationId).likedBy, [user.id])
  reviews.update(evaluationId, { likedBy })
  return { isPraise: likedBy.includes(user.id), praiseTimes: likedBy.length }
})

serve(api.workOrderDetail, serviceStaff, ({ workOrderId }, call) => {
  const { id, orderNo, type, orgId } = seenOrders(call).need(workOrderId)
  // An anonymous review counts here as well; of any review, just the id is given.
  const review = reviewOf(id)
  return { id, orderNo, type, serviceStationId: orgId, evaluation: review && { id: review.id } }
})

serve(api.getEvaluation, serviceStaff, (form, call) => {
  const order = seenOrders(call).need(form.serviceId)
  refuseUnless([...doneStatuses, 'NOT_EVALUATE'].includes(order.status), '工单完工后才能评价')
  // Goes by `reviewOf`, so that an anonymous review also uses up the order's one review.
  refuseUnless(!reviewOf(order.id), '该工单已评价')
  refuseWrong(api.ratingChecks(form, order.type))
  reviews.insert({
    stationId: order.orgId,
    orderId: order.id,
    userPhone: form.anonymous === 'Y' ? '' : order.contactPhone,
    hasMaterial: form.hasMaterial,
    rescueArrivalTime: form.rescueArrivalTime,
    maintenanceWaitTime: form.maintenanceWaitTime,
    maintenanceTime: form.maintenanceTime,
    maintenanceResult: form.maintenanceResult,
    maintenanceResultReason: form.maintenanceResultReason,
    finalEvaluation: form.finalEvaluation,
    pictures: form.picUrl.split(',').map(requireFile),
    createTime: nowText(),
    likedBy: [],
  })
  // An order that waited for its evaluation is finished by it. One in another done status keeps
  // that status.
  if (order.status === 'NOT_EVALUATE') serviceOrders.update(order.id, { status: 'FINISHED' })
})

serve(api.getEvaluationPut, serviceStaff, ({ id, appendEvaluation }, call) => {
  const review = reviewWith(id)
  // The caller names just the review, so the right to append to it is checked through its order.
  seenOrders(call).need(review.orderId)
  refuseWrong(api.ratingTextChecks(appendEvaluation))
  // Dropping empty parts keeps the first addition from starting with a line break.
  reviews.update(id, {
    appendEvaluation: [review.appendEvaluation, appendEvaluation].filter(Boolean).join('\n'),
  })
})
