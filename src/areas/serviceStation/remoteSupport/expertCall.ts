/*
 * Calls an expert by video through the native plugin and reports the outcome to the server. An
 * attempt first settles permission and login, then creates a collaboration order and hands its
 * numbers to the plugin. The plugin's answer decides whether a busy status is sent, the user gets
 * a message or a call record is stored. callSince in the shared state holds the start of the
 * current attempt: it keeps a second one out and tells an old one that it has been overtaken.
 */
import { pick } from 'es-toolkit'
import { messageOf, refusalOf } from '@/api/operation'
import {
  createCallRecoad,
  createCollaboration,
  division,
  isCompleted,
  modifyBusyStatus,
  type CallCriteria,
  type Expert,
} from '@/api/serviceStation/remoteSupport'
import { platform } from '@/device/platform'
import { toast } from '@/runtime/feedback'
import { tell } from '@/services/lateNotes'
import { useUserStore } from '@/store/modules/user'
import { getAllFun, type VideoAnswer } from '@/utils/nativeCall'
import './callInBrowser'
import { calledOrder, useSupper } from './supper'

export type Callee = Pick<Expert, 'userId' | 'userName'>

/** After so many milliseconds, a plugin that hasn't answered no longer keeps the user from calling again. */
export const patience = 60_000

/**
 * Compared as text, so it makes no difference whether the code comes as a number or a string.
 */
const says = (code: number, answer: VideoAnswer) => String(answer.code) === String(code)

/**
 * Settles permission and login before a call. False means that no call may start; the user is told
 * so only if the plugin's answer carried a code.
 */
async function mayCall() {
  const { userId, username } = useUserStore().userData!
  const isGranted = says(200, await getAllFun('check-permission'))
  if (!isGranted) {
    const answer = await getAllFun('permission')
    if (!says(200, answer)) {
      if (answer.code) toast('未获得相机和麦克风权限，请到系统设置中开启')
      return false
    }
  }
  // The login is sent after permission was newly granted, and on iOS before each call.
  if (!isGranted || platform() === 'ios') await getAllFun('login', { userID: userId, name: username })
  return true
}

function collaborationOrder({ userId }: Callee, criteria: CallCriteria) {
  const user = useUserStore().userData!
  // Without a called order, its fields fall back to "--" or to the fixed defaults below.
  const order = calledOrder.get() ?? {}
  // Gives each named field the text "--": unknown('srvSite', 'srvSiteDesc') returns both fields
  // with it.
  const unknown = (...fields: string[]) => Object.fromEntries(fields.map(field => [field, '--']))
  return {
    assistMode: 1,
    ...criteria,
    ...unknown('firstDeptName', 'firstDeptNo', 'secondDeptName', 'secondDeptNo'),
    initiatorId: user.userId,
    initiatorAccount: user.phone,
    initiatorName: user.accountName || user.username,
    initiatorPhoneNo: user.phone,
    ...unknown('initiatorLng', 'initiatorLat'),
    userId,
    productGroup: order.productGroupCode || '--',
    models: order.extCode3 || '例行检查',
    serviceOrderType: order.type || 'LXJC01',
    serviceOrderTypeDesc: '例行检查',
    departmentName: division.name,
    departmentNo: division.number,
    orderRelated: division.number,
    ...unknown('initiatorDept', 'srvSite', 'srvSiteDesc', 'engineerOfAgent'),
    orderDescribe: order.faultDescription || '--',
    deviceNumber: order.truckVin || '--',
    serviceOrderNumber: order.orderNo || '--',
    workHours: 1,
    ...unknown('deviceLevel', 'modelsLng', 'modelsLat'),
  }
}

/**
 * Turns the plugin's answer into the server's record. The order numbers are read from callModel,
 * which ties the record to the order that call created, and of the called experts only the first
 * is taken. call has checked psConferenceId before it gets here.
 */
const callRecord = ({ callModel, caller, beCalls, ...call }: VideoAnswer) => ({
  answerTime: call.answerTime,
  assistRecordNumber: callModel?.rOrderId ?? '',
  beCallerDeviceInfo: call.beCallerDeviceInfo,
  beCallerId: beCalls?.[0]?.userID,
  beCallerName: beCalls?.[0]?.name,
  beCallerStatusCode: '',
  beCallerStatusMsg: '',
  callState: call.callState,
  callerDeviceInfo: call.callerDeviceInfo,
  callerEndTime: call.callerEndTime,
  callerId: caller?.userID,
  callerName: caller?.name,
  callerStartTime: call.callerStartTime,
  callerStatusCode: '',
  callerStatusMsg: '',
  continuedDuration: call.continuedDuration,
  psConferenceId: call.psConferenceId!,
  requestSource: '',
  serviceOrderNumber: callModel?.orderId,
  videoUrl: '',
})

interface Caller {
  /** A call only starts while the user is on the page. */
  isOnTop(): boolean
  /** Covers the page during a request. */
  loading<T>(title: string, task: () => Promise<T>): Promise<T>
  /** Runs when the server has stored a completed call. */
  completed(assistRecordNumber: string): unknown
}

async function call(expert: Callee, criteria: CallCriteria, { isOnTop, loading, completed }: Caller) {
  const { serviceOrderNumber, assistNumber, assistRecordNumber } = await loading('加载中', () =>
    createCollaboration(collaborationOrder(expert, criteria)),
  ).catch(error => {
    // A refusal by the server is passed on whole. Of other errors only hasSignedOut is kept, so
    // their own text doesn't reach the toast.
    throw refusalOf(error) ?? pick(error, ['hasSignedOut'])
  })
  // The user may have left the page during the request; the order exists by then, but no call
  // starts.
  if (!isOnTop()) return
  const answer = await getAllFun('call', {
    callers: [{ userID: expert.userId, name: expert.userName }],
    orderId: serviceOrderNumber,
    aOrderId: assistNumber,
    rOrderId: assistRecordNumber,
  })
  // Here 200 doesn't mean a successful call: it leads to the busy status. A call that took place
  // is recognized by its psConferenceId, and an answer that fits none of the three branches is
  // ignored.
  if (says(200, answer))
    await tell(modifyBusyStatus, {
      assistRecordNumber,
      serviceOrderNumber: assistNumber || '--',
      userId: expert.userId,
    })
  else if (says(404, answer)) toast(answer.msg || '请再次点击AR呼叫')
  else if (answer.psConferenceId) {
    const record = callRecord(answer)
    await loading('加载中', () =>
      tell(createCallRecoad, record, {
        // A call that isCompleted rejects is stored all the same, but completed doesn't run for
        // it.
        heard: () => isCompleted(answer) && completed(record.assistRecordNumber),
      }),
    )
  }
}

/** Calls an expert by video, one call at a time. */
export async function CreateCollaborationOrder(expert: Callee, criteria: CallCriteria, caller: Caller) {
  const supper = useSupper()
  const since = Date.now()
  // While no attempt is running callSince is 0, and the difference is then far above patience.
  if (since - supper.callSince < patience) return
  supper.callSince = since
  // Once patience has run out, a newer attempt can write its own time into callSince, and this one
  // is then no longer current.
  const isCurrent = () => supper.callSince === since
  try {
    // Both are checked after mayCall, because the user may take a long time to answer the question
    // about permission.
    if ((await mayCall()) && isCurrent() && caller.isOnTop()) await call(expert, criteria, caller)
  } catch (error) {
    toast(messageOf(error, '网络超时'))
  } finally {
    // An overtaken attempt leaves callSince alone; a reset would let a third call start while the
    // second is still running.
    if (isCurrent()) supper.callSince = 0
  }
}
