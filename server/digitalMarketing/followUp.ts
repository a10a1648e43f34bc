/*
 * Serves the work on a single lead: its details, follow-ups, notes, calls and the text after a
 * missed call. The functions named `changesBy…` check what was sent and return the changes without
 * storing them, so a refusal leaves the lead as it was. They build on each other: a follow-up
 * contains a note, and a note contains the customer's intention. The handlers then store the
 * result in one update. If the caller has lost the lead meanwhile, his report is kept as a mere
 * note.
 */
import { isEqual, pick, range, uniq } from 'es-toolkit'
import { storeStaff } from '@/api/audience'
import * as api from '@/api/digitalMarketing/leads'
import { chooseTypes, failReason, levels, needsNextCall } from '@/api/digitalMarketing/options'
import { revisitTypes } from '@/api/digitalMarketing/revisits'
import { inDays, isDay, now, timeText, today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { sendText } from '@server/core/outbox'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import * as config from './config'
import { atStage, callingDay, daysSince, declined, stateOf, type Lead } from './lead'
import { buyersOrders, withOrders } from './orders'
import { materialsForStage } from './material'
import { activated, calledLead, leadInWork, leads, ownLeads, reachableLeads, mayReach } from './records'
import { placeOfCity, storeWithId } from './stores'
import { changePlace } from './transfers'
import { hotlineStatus, labelsOf, waitingTransferTexts, textsOf, timeIfAny } from './views'

const { stages, valuesOf } = api

/** The stages listed in the popup of a lead's stages. */
const listedStages = range(stages.assigned, stages.signed, 10)

serve(api.getMyClueDetail, storeStaff, ({ id }, call) => {
  const lead = reachableLeads(call).need(id)
  // Fields written out below the spreads win over equal names in them. The recommending store is
  // the one that the first transfer came from, or the present one if the lead has not moved.
  return {
    ...lead.intention,
    ...lead.details,
    ...lead.place,
    ...textsOf(lead),
    id: String(lead.id),
    name: lead.name,
    phone: lead.phone,
    followStatus: lead.stage,
    skipFollowStatus: lead.skipped,
    nextFollowTime: lead.nextCall,
    channelParent: lead.channel,
    channelParentName: config.channelNameOf(lead.channel),
    deliveryCenterId: lead.storeId,
    deliveryCenterName: storeWithId(lead.storeId).name,
    recommenderCenterName: storeWithId(lead.transfers.at(0)?.from ?? lead.storeId).name,
    targetCenterName: waitingTransferTexts(lead)?.targetCenterName,
    customerType: buyersOrders(lead).length ? '已下单客户' : '新客户',
    isHeadquarter: 0,
    overdueFlag: Number(stateOf(lead) === 'overdue'),
    stayDay: daysSince(lead.stageSince),
    clueStageDetail: listedStages.map(statusCode => ({
      statusCode,
      haveMaterial: materialsForStage(statusCode).length ? 1 : 0,
    })),
    clueCreateTime: timeText(lead.created),
    firstContactTime400: timeIfAny(lead.firstCalled ?? lead.dialled),
    crm400Status: hotlineStatus(lead),
  }
})

serve(api.getClueStatus, storeStaff, ({ clueId }, call) => reachableLeads(call).need(clueId).answers)

serve(api.getLabelDetail, storeStaff, ({ clueId }, call) => {
  const lead = reachableLeads(call).need(clueId)
  return {
    ...pick(textsOf(lead), ['workingCondition', 'focusTag']),
    coreResistancePoint: lead.details.coreResistancePoint,
    defineLabel: lead.details.defineTag,
    labelList: labelsOf(lead),
  }
})

// Notes are stored oldest first. `toReversed` makes a copy, so the stored list keeps its order.
serve(api.getMyClueFollowList, storeStaff, ({ clueId, ...page }, call) =>
  pageOf(reachableLeads(call).need(clueId).notes.toReversed(), page, ({ at, text }) => ({
    snapshootTime: timeText(at),
    followRemark: text,
  })),
)

/**
 * Passes when nothing is chosen. Checks own keys alone, so an inherited name such as "toString" is
 * not taken for an id.
 */
const areKnown = (names: object, ids?: string) => valuesOf(ids).every(id => Object.hasOwn(names, id))

/**
 * The day of the next call, if there is to be one. `planned` is the day chosen in a follow-up or a note. An edit of the
 * intention has none: it only brings the call forward, if the new level asks for an earlier one.
 */
function nextCallOf(lead: Lead, stage: number, level: string, planned?: string) {
  const isBeforeFirstCall = stage === stages.assigned
  // The first call stays due on its day, whatever level or day was sent, until a follow-up moves
  // the lead on or the customer gives up.
  if (isBeforeFirstCall && level !== levels.none) return lead.nextCall
  // Undefined clears a call that was planned.
  if (stage === stages.won || !needsNextCall(level)) return
  // Late in the evening, a call planned for today is due tomorrow.
  if (planned !== undefined) return planned < callingDay() ? callingDay() : planned
  const dayByLevel = callingDay(config.visitCycles[level])
  const isNewLevel = level && level !== lead.intention.intentionLevel
  // Days are compared as text. With a call planned in 5 days, a change to LEVEL_5 brings it
  // forward to 2 days from now, while LEVEL_3 with its 30 days leaves it alone.
  return !lead.nextCall || (isNewLevel && dayByLevel < lead.nextCall) ? dayByLevel : lead.nextCall
}

/** The changes that follow from the customer's intention, for a lead at this stage. */
function changesByIntention(lead: Lead, sent: api.ClueRecord, stage = lead.stage, plannedCall?: string) {
  const { intentionLevel = '', intentionCarNum = 0 } = sent
  const givesUp = intentionLevel === levels.none
  // An empty level passes here, for edits of the intention. A note demands one before it gets this
  // far.
  refuseUnless(!intentionLevel || Object.hasOwn(config.leavl, intentionLevel), '请选择意向等级')
  refuseUnless(!givesUp || Object.hasOwn(failReason, sent.failReason ?? ''), '请选择暂败原因')
  refuseUnless(!givesUp || stage !== stages.won, '已成单的线索不能设为无意向')
  refuseUnless(areKnown(config.modelNames, sent.intentionCarType), '请选择意向车型')
  refuseUnless(Number.isInteger(intentionCarNum) && intentionCarNum >= 0, '请输入正确的意向数量')
  // A lead given up gets the stage `failed` and keeps its former one in `stageBefore`. The
  // intention is replaced as a whole, so a field that was not sent, such as `purchaseMethod`, is
  // gone afterwards.
  return {
    ...atStage(lead, givesUp ? stages.failed : stage),
    stageBefore: givesUp ? stage : undefined,
    transfers: givesUp || stage === stages.won ? lead.transfers.map(declined) : lead.transfers,
    nextCall: nextCallOf(lead, stage, intentionLevel, plannedCall),
    intention: {
      ...pick(sent, ['intentionLevel', 'intentionCarType', 'intentionCarNum', 'purchaseMethod']),
      failReason: givesUp ? sent.failReason : undefined,
    },
  }
}

function remarkOf({ followRemark = '' }: api.ClueRecord) {
  refuseUnless(followRemark.trim(), '请填写跟进备注')
  // Measured before trimming, so blanks at the ends count, too.
  refuseUnless(followRemark.length <= api.longestNote, `跟进备注最多${api.longestNote}字`)
  return followRemark.trim()
}

/** The changes by a note about a call, which from now on counts as made. */
const withNote = (lead: Lead, text: string) => ({
  firstCalled: lead.firstCalled ?? lead.dialled,
  notes: [...lead.notes, { at: now(), text }],
})

/** The changes that a follow-up and a note have in common. */
function changesByNote(lead: Lead, sent: api.ClueRecord, stage = lead.stage) {
  const { intentionLevel, nextFollowTime = '' } = sent
  refuseUnless(intentionLevel, '请选择意向等级')
  // Today is allowed, and `nextCallOf` moves it on if it is too late for a call. An empty or
  // malformed day counts as none.
  const isToCome = isDay(nextFollowTime) && nextFollowTime >= today()
  refuseUnless(isToCome || !needsNextCall(intentionLevel), '请选择下次跟进时间')
  const text = remarkOf(sent)
  return {
    ...changesByIntention(lead, sent, stage, nextFollowTime),
    ...withNote(lead, text),
  }
}

/**
 * The fields that a follow-up may store in `details`. A new step field has to be added here, or it
 * is dropped without a word.
 */
const stepFields = [
  'defineTag',
  'firstCallWay',
  'buyCarForSelf',
  'workingConditionId',
  'licensingWay',
  'focusTagId',
  'deliveryWay',
  'wechatNo',
  'brandIntroductionScreenshot',
  'haveTastingOfficer',
  'tastingId',
  'tastingName',
  'secondCallWay',
  'arriveShopTime',
  'coreResistancePoint',
  'otherResistancePoint',
  'haveOldCustomer',
  'guideOrderScreenshot',
  'haveBuyTrailer',
  'haveBuyInsurance',
  'dispelDoubtsScreenshot',
  'finalProposalScreenshot',
  'orderPhone',
] as const satisfies (keyof api.StepFields)[]

const daysToFirstRevisit = 7

/** The changes by a follow-up, which goes through the steps of a lead's stages. */
function changesByFollowUp(lead: Stored<Lead>, sent: api.FollowUp): Partial<Lead> {
  const { followStatus: stage, tastingId } = sent
  // A lead never goes back, except that a deposit can be returned.
  const lowest = lead.stage === stages.signed ? stages.closing : Math.max(lead.stage, stages.firstCall)
  // `listedStages` ends before `signed`, because `range` leaves out its end, so the last two
  // stages are added here.
  refuseUnless([...listedStages, stages.signed, stages.won].includes(stage), '线索阶段不正确')
  // A lead that was merely assigned has to reach `firstCall` at least, because a follow-up means
  // that somebody spoke to the customer.
  refuseUnless(stage >= lowest, '线索阶段已变化，请重新打开')
  refuseUnless(areKnown(config.conditions, sent.workingConditionId), '请选择工况场景')
  refuseUnless(areKnown(config.focusTags, sent.focusTagId), '请选择关注点')
  refuseUnless(!tastingId || config.tasteOfficers.some(one => one.id === tastingId), '请选择品鉴官')
  const isWon = stage === stages.won
  // Orders sent with any other stage are ignored, and the lead keeps those it has.
  const orderIds = isWon ? withOrders(lead, sent.bindOrderVO?.ids ?? []) : lead.orderIds
  refuseUnless(!isWon || orderIds.length, '请先绑定订单')
  // `firstCalled` comes after the spread because a follow-up counts as a first call even if no
  // dialling was recorded. `details` are replaced, not merged as with a note. The first revisit is
  // planned seven days ahead when a lead is won, and saving a won lead again leaves its revisits
  // alone.
  return {
    ...changesByNote(lead, sent, stage),
    details: pick(sent, stepFields),
    answers: sent.marketClueStatusReq,
    skipped: sent.skipFollowStatus,
    firstCalled: lead.firstCalled ?? lead.dialled ?? now(),
    orderIds,
    ...(isWon &&
      !lead.revisits.length && {
        revisits: [{ visitType: revisitTypes.first, due: inDays(daysToFirstRevisit), calls: [] }],
      }),
  }
}

/** The caller's lead that has got another owner by now, or was taken back at the end of the day. */
function lostLead(id: string, call: Call) {
  const lead = leads.get(id)
  const isTakenBack = lead?.ownerId === call.member.id && stateOf(lead) === 'overdue'
  // A former owner who can still reach the lead is not treated as having lost it and goes the
  // normal way. An unknown id gives undefined in the end.
  const isHandedOn = lead?.formerIds?.includes(call.member.id) && !mayReach(call)(lead)
  return isTakenBack || isHandedOn ? lead : undefined
}

/** Stores a call about a lost lead only as a note, since its next owner decides how to go on. */
function leaveNote(
  lead: Stored<Lead>,
  sent: api.ClueRecord & Pick<api.FollowUp, 'bindOrderVO'>,
  { member }: Call,
) {
  // Level and remark are joined, as in "较高，下周到店看车". Without a known level, the remark stands
  // alone.
  const text = [config.leavl[sent.intentionLevel ?? ''], remarkOf(sent)].filter(Boolean).join('，')
  // The note begins with the member's name, since it will stand among those of the next owner.
  // Orders are bound all the same, but stage, intention and next call stay untouched.
  leads.update(lead.id, {
    ...withNote(lead, `${member.name}：${text}`),
    orderIds: withOrders(lead, sent.bindOrderVO?.ids ?? []),
  })
}

serve(api.saveFollowEight, storeStaff, (sent, call) => {
  // Two forms share this address: the follow-up sends its answers along, the edit of the intention
  // does not.
  const isFollowUp = Boolean(sent.marketClueStatusReq)
  // An edit of the intention reports no call, so there is nothing to keep as a note and it takes
  // the normal way.
  const lost = isFollowUp && lostLead(sent.id, call)
  if (lost) return leaveNote(lost, sent, call)
  const lead = leadInWork(sent.id, call)
  leads.update(lead.id, isFollowUp ? changesByFollowUp(lead, sent) : changesByIntention(lead, sent))
})

function checkLabels(ids: string[]) {
  // "11" and "12" are refused together, as both belong to the first category, which allows one.
  // "31" and "32" may go together.
  const chosen = config.labelCategories.flatMap(({ chooseType, labelList }) => {
    const ofCategory = labelList.filter(label => ids.includes(label.id))
    refuseUnless(chooseType === chooseTypes.several || ofCategory.length < 2, '单选标签只能选择一个')
    return ofCategory
  })
  // An unknown id belongs to no category and makes the counts differ: of "11" and "99", one is
  // found where two were sent.
  refuseUnless(chosen.length === uniq(ids).length, '标签不存在')
  return uniq(ids)
}

serve(api.postAddFollowRecord, storeStaff, ({ clueNumber, saveTagsReq: tags, ...sent }, call) => {
  const lost = lostLead(clueNumber, call)
  if (lost) return leaveNote(lost, sent, call)
  // Looked up before anything is stored, so that a failure here does not leave half of the note
  // behind.
  const place = sent.registrationCity ? placeOfCity(sent.registrationCity) : undefined
  const lead = leadInWork(clueNumber, call)
  // Here the details are merged, since a note carries few of them: answers that were not sent keep
  // their value. Labels, too, stay as they are if no tags came along.
  const saved = leads.update(lead.id, {
    ...changesByNote(lead, sent),
    labelIds: tags ? checkLabels(tags.labelIds) : lead.labelIds,
    details: {
      ...lead.details,
      ...pick(sent, ['buyCarForSelf', 'haveBuyTrailer', 'haveBuyInsurance']),
      ...(tags && { defineTag: tags.defineLabel }),
    },
  })
  // Compared by content, because `placeOfCity` may return another object for the same city.
  // `saved` already holds the new note, so the change of place builds on it.
  if (place && !isEqual(place, lead.place)) changePlace(saved, place, call)
})

serve(api.activationClue, storeStaff, ({ clueNumber }, call) => {
  const lead = ownLeads(call).need(clueNumber)
  // Other stages have nothing to be brought back from.
  refuseUnless(lead.stage === stages.failed, '线索不是暂败状态')
  leads.update(lead.id, activated(lead))
})

serve(api.postRecordOperation, storeStaff, ({ id }, call) => {
  // Notes the dialling and no more. It becomes `firstCalled` with the first note or follow-up
  // after it.
  leads.update(calledLead(id, call).id, { dialled: now() })
})

/**
 * Without a consultant, the name is left out and the sentence still reads well.
 */
const missedCallText = (lead: Lead) =>
  `【Korvel卡车】${lead.name}您好，我是${storeWithId(lead.storeId).name}的销售顾问${textsOf(lead).salesName ?? ''}。刚才来电未能接通，稍后再与您联系，也欢迎您随时回电。`

serve(api.firstCallSmsTemplate, storeStaff, ({ clueId }, call) =>
  missedCallText(reachableLeads(call).need(clueId)),
)
// The text is built again from the lead and not taken from the request, so the customer gets the
// wording of the template.
serve(api.firstCallSms, storeStaff, ({ clueId }, call) => {
  const lead = leadInWork(clueId, call)
  sendText(lead.phone, missedCallText(lead))
})
