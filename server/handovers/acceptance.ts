/*
 * Serves the acceptance of trucks that go to a partner, which has two halves: the factory examines
 * the truck before it leaves, then the receiving partner examines it on arrival. A half is saved
 * as often as needed, each save merging into the one before, and then submitted, which moves the
 * order to the next status. Submitting the first half passes the order to the partner; submitting
 * the second completes it and adds the boot order for the truck's first start. Until then the
 * order can be cancelled. The checklist below feeds the dictionaries, the blank results and the
 * checks on what a client sends.
 */
import { omit, pick } from 'es-toolkit'
import { factory, signedIn } from '@/api/audience'
import { getAcceptanceDict, getIntl4SDictionary } from '@/api/dictionary'
import {
  acceptanceStatus,
  bootStatus,
  deskDictionaries,
  deskHandovers,
  halves,
  longestCancelReason,
  stationHandovers,
  type AcceptanceItem,
  type AcceptanceOrder,
  type FactoryContacts,
  type Half,
  type PhotoGroup,
} from '@/api/handovers'
import { getAgentStartAcceptance } from '@/api/serviceStation/workbench'
import { cast } from '@server/core/cast'
import { nowText, timeAgo } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { translated } from '@server/core/english'
import { demoPhoto, requireFile } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { organisations } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isIn, serve, type Call } from '@server/core/serve'
import {
  addBootOrder,
  bootOrders,
  demoShipment,
  handoverStaff,
  maySeeHandover,
  type Shipment,
} from './bootOrders'

const { atFactory, savedAtFactory, atPartner, savedAtPartner, complete, cancelled } = acceptanceStatus
const statusNames: Record<number, string> = {
  [atFactory]: '待出厂验收',
  [savedAtFactory]: '出厂验收中',
  [atPartner]: '待收车验收',
  [savedAtPartner]: '收车验收中',
  [complete]: '已完成',
  [cancelled]: '已取消',
}

const partTypes = { 1: '整机', 2: '灯光/仪表/控制', 3: '底盘' }
/**
 * The first digit of an item's code is its part type: '21' belongs to '2', 灯光/仪表/控制. A new item
 * must keep to that, or its dictionary entry gets the wrong parent.
 */
const checklist = [
  ['11', '驾驶室内无工业垃圾、损坏、缺陷'],
  ['12', '驾驶室各仪表工作可靠,各操作装置能正常操作'],
  ['21', '所有灯具齐全，转向灯、远近光灯、雾灯与倒车灯工作正常'],
  ['31', '管路无渗漏，轮胎气压正常，紧固件无松动'],
].map(([itemCode, itemName]) => ({ itemCode, itemName, partType: itemCode[0] }))
/**
 * The isMust of '1' is what a submit checks, by the position of the kind in this list.
 */
const photoKinds = [
  { attachCode: 'front', attachName: '整车照片', isMust: '1' },
  { attachCode: 'other', attachName: '其他照片', isMust: '0' },
]

stationDictionaries.add({
  acceptance_part_type: partTypes,
  acceptance_part_item: checklist.map(one => [
    one.itemCode,
    one.itemName,
    { parent: ['acceptance_part_type', one.partType] },
  ]),
  acceptance_pic_type: photoKinds.map(one => [one.attachCode, one.attachName, { extCode1: one.isMust }]),
})
// Several operations ask for dictionaries, so all of them share one handler. A type without a
// dictionary gives an empty list, not a refusal.
for (const operation of [getAcceptanceDict, getIntl4SDictionary, ...Object.values(deskDictionaries)])
  serve(operation, signedIn, ({ dicType }, { http }) =>
    (stationDictionaries.get(dicType) ?? []).map(entry => {
      // The translated value is spread in last, so it wins over the entry's own. The dicDesc comes
      // first, so it is merely a default for entries that have none.
      const dicValue = translated(http, entry.dicValue)
      return { dicDesc: dicValue, ...entry, dicValue }
    }),
  )

/**
 * An item without beQualified has not been examined yet; 1 is a pass and 0 a failure.
 */
type Result = { items: AcceptanceItem[]; photos: PhotoGroup[] }
/**
 * The halves leave and receive are absent until their first save, so readers must allow for
 * undefined.
 */
type Acceptance = Shipment &
  FactoryContacts &
  Partial<Record<Half, Result>> &
  Pick<
    AcceptanceOrder,
    | 'code'
    | 'status'
    | 'customerName'
    | 'completeTime'
    | 'receiveInspector'
    | 'receiveInspectorTel'
    | 'cancelReason'
  >

/**
 * What a half holds before its first save. All orders share this one object, so copy its items and
 * groups instead of changing them.
 */
const blank: Result = {
  items: checklist.map(item => ({ ...item, exceptionDesc: '' })),
  photos: photoKinds.map(({ attachCode, attachName }) => ({ attachCode, attachName, attachUrlList: [] })),
}

/**
 * An unfinished result has one pass, one failure with its reason, and the rest unexamined, so it
 * can't be submitted as it stands. Either way the first photo group, the mandatory one, has a
 * picture.
 */
function demoResult(isDone: boolean): Result {
  const [first, second, ...rest] = blank.items
  return {
    items: isDone
      ? blank.items.map(item => ({ ...item, beQualified: 1 }))
      : [
          { ...first, beQualified: 1 },
          { ...second, beQualified: 0, exceptionDesc: '中控屏偶发黑屏' },
          ...rest,
        ],
    photos: blank.photos.map((group, index) => ({
      ...group,
      attachUrlList: index ? [] : [demoPhoto('整车照片')],
    })),
  }
}

/**
 * The ids follow the order of this status list, from 8101 for the first to 8108 for the cancelled
 * one. The tests name some of these ids, so add new statuses at the end.
 */
export const acceptances = collection<Acceptance>('acceptanceOrders', () =>
  [atFactory, atPartner, savedAtFactory, savedAtPartner, atPartner, atFactory, complete, cancelled].map(
    (status, index) => {
      const shipment = demoShipment(index)
      const { name, phone } = cast.headquarters
      // Relies on status numbers that rise along the way of an order. With savedAtFactory, the
      // leave half exists but is unfinished, as atPartner isn't reached; with atPartner it is
      // finished. A cancelled order counts as having reached nothing, so it has no results.
      const reached = (step: number) => status >= step && status !== cancelled
      return {
        ...shipment,
        id: 8101 + index,
        code: orderNumber('YS', shipment.createTime),
        status,
        customerName: ['Rio Verde Transportes', 'Altyn Logistics', 'Siam Freight', 'Andes Cargo'][index % 4],
        ...(reached(savedAtFactory) && {
          leave: demoResult(reached(atPartner)),
          sendDriverName: '方大伟',
          sendDriverTel: '13757100218',
          prodInspector: name,
          prodInspectorTel: phone,
        }),
        ...(reached(savedAtPartner) && {
          receive: demoResult(reached(complete)),
          receiveInspector: name,
          receiveInspectorTel: phone,
        }),
        ...(status === complete && { completeTime: timeAgo(index, 'day') }),
        ...(status === cancelled && { cancelReason: '客户变更了订单配置' }),
      }
    },
  ),
)

const seen = visible(acceptances, '验收单', maySeeHandover)
/**
 * Cancelling is open from the four statuses before completion; from any other it is refused with
 * this message.
 */
const step = steps(acceptances, 'status', {
  cancel: [[atFactory, savedAtFactory, atPartner, savedAtPartner], cancelled, '该验收单不能取消'],
})

/**
 * Leaves out the two halves, which the detail operation returns as separate lists, and waitsSince.
 * The VIN and the organisation go out under the client's names for them, and the completion time
 * goes out under two names.
 */
const shownOrder = (order: Stored<Acceptance>, { org, http }: Call): AcceptanceOrder => ({
  ...omit(order, ['leave', 'receive', 'vin', 'organizationId', 'waitsSince']),
  statusName: translated(http, statusNames[order.status]),
  regionName: translated(http, order.regionName),
  countryName: translated(http, order.countryName),
  deviceCode: order.vin,
  pubOrgId: order.organizationId,
  pubOrgName: organisations.get(order.organizationId)!.name,
  loginPubOrgId: org.id,
  receiveCompleteTime: order.completeTime,
})

/** The half of the acceptance that a request is about. Refuses a half that is another organisation's, or isn't open. */
function openHalf(order: Acceptance, busiType: number, call: Call): Half {
  // Any type that isn't the leave one is taken for receive at first; the next line then refuses it
  // unless it really is the receive type.
  const half = busiType === halves.leave.busiType ? 'leave' : 'receive'
  refuseUnless(busiType === halves[half].busiType, '验收类型有误')
  // Who may act is checked before the status, so a partner that tries the factory's half hears
  // that it is the factory's, whatever the status. The factory sees every order, yet it can't
  // receive a truck in a partner's place.
  if (half === 'leave') refuseUnless(isIn(factory, call), '只有厂家可以进行出厂验收')
  else refuseUnless(order.organizationId === call.org.id, '只有收车的服务商可以进行收车验收')
  // A half is open in two statuses: fresh, before its first save, and saved, when it may be saved
  // again or submitted.
  refuseUnless([halves[half].fresh, halves[half].saved].includes(order.status), '该验收单当前不能验收')
  return half
}

for (const api of [stationHandovers, deskHandovers]) {
  serve(api.getAcceptanceList, handoverStaff, ({ vin, statusList, ...page }, call) => {
    // The search text may match the VIN or the order's code. An empty statusList means no filter
    // by status.
    const found = seen(call).all(
      order => finds(vin, order.vin, order.code) && (!statusList.length || statusList.includes(order.status)),
    )
    return pageOf(found, page, order => shownOrder(order, call))
  })

  serve(api.getAcceptanceDetail, handoverStaff, ({ id }, call) => {
    const order = seen(call).need(id)
    const say = (text = '') => translated(call.http, text)
    // A half that nobody has saved gives empty lists, not the blank checklist.
    const itemsOf = (half?: Result) =>
      (half?.items ?? []).map(item => ({ ...item, itemName: say(item.itemName) }))
    const photosOf = (half?: Result) =>
      (half?.photos ?? []).map(group => ({ ...group, attachName: say(group.attachName) }))
    return {
      orderDTO: shownOrder(order, call),
      leaveItemDTOList: itemsOf(order.leave),
      leaveAttachResponseList: photosOf(order.leave),
      receiveItemDTOList: itemsOf(order.receive),
      receiveAttachResponseList: photosOf(order.receive),
    }
  })

  serve(api.saveAcceptanceData, handoverStaff, ({ id, busiType, itemList, picList, ...contacts }, call) => {
    const order = seen(call).need(id)
    const half = openHalf(order, busiType, call)
    const before = order[half] ?? blank
    // A missing result passes here, because a save may be partial; the submit is what insists on
    // all of them. A failure needs a reason that is more than spaces.
    refuseWrong([
      [itemList.some(one => !checklist.some(({ itemCode }) => itemCode === one.itemCode)), '验收项有误'],
      [itemList.some(one => one.beQualified && one.beQualified !== 1), '验收结果有误'],
      [
        itemList.some(one => one.beQualified === 0 && !one.exceptionDesc?.trim()),
        '请确认不合格项,异常说明内容',
      ],
    ])
    // Comes before the update, so that an order never refers to a file that didn't arrive.
    picList.flatMap(group => group.attachUrlList).forEach(requireFile)
    // Items that the request doesn't name keep their earlier result: saving 11 and 12, then 21 and
    // 31, leaves all four examined. Names and part types come from the stored items, so a client
    // can't change them.
    const items = before.items.map(item => ({
      ...item,
      ...pick(itemList.find(one => one.itemCode === item.itemCode) ?? item, ['beQualified', 'exceptionDesc']),
    }))
    // A group that is sent replaces the whole list of its pictures, so an empty list removes them;
    // a group that isn't sent stays as it was.
    const photos = before.photos.map(group => ({
      ...group,
      attachUrlList: (picList.find(one => one.attachCode === group.attachCode) ?? group).attachUrlList,
    }))
    // The factory's half takes its contacts from the request. The partner's half ignores them and
    // records whoever saves as the inspector.
    acceptances.update(order.id, {
      ...(half === 'leave'
        ? contacts
        : { receiveInspector: call.member.name, receiveInspectorTel: call.user.phone }),
      [half]: { items, photos },
      status: halves[half].saved,
    })
  })

  serve(api.subMitAcceptanceData, handoverStaff, ({ id, busiType }, call) => {
    const order = seen(call).need(id)
    const half = openHalf(order, busiType, call)
    // A half that was never saved is judged as blank, whose items have no result, so it is refused
    // as incomplete.
    const { items, photos } = order[half] ?? blank
    // A failed item also meets the second condition, so the failure has to come first to get its
    // own message. Looking up photoKinds by index works because a save maps over the stored groups
    // and so keeps the order of that list.
    refuseWrong([
      [items.some(one => one.beQualified === 0), '有不合格项，请整改后再提交'],
      [items.some(one => one.beQualified !== 1), '有未完成项,请完成后再提交'],
      [
        photos.some((group, index) => photoKinds[index].isMust === '1' && !group.attachUrlList.length),
        '请确认验收照片后再提交',
      ],
    ])
    // From this moment the truck waits for the partner, and the partner's to-do bears this time.
    if (half === 'leave')
      return void acceptances.update(order.id, { status: atPartner, waitsSince: nowText() })
    // The completed order hands its truck on to a new boot order. waitsSince isn't passed along,
    // since it belongs to the wait for the acceptance, and addBootOrder sets a new createTime.
    acceptances.update(order.id, { status: complete, completeTime: nowText() })
    const shipment = pick(order, ['organizationId', 'vin', 'regionName', 'countryName'])
    addBootOrder({ ...shipment, customName: order.customerName })
  })

  serve(api.cancelAcceptance, handoverStaff, ({ id, reason }, call) => {
    // A reason of nothing but spaces is refused, while the length limit counts the text as it was
    // sent, spaces included.
    refuseUnless(reason.trim(), '请输入取消原因')
    refuseUnless(reason.length <= longestCancelReason, `取消原因不能超过${longestCancelReason}个字`)
    step.cancel(seen(call).need(id), { cancelReason: reason })
  })
}

serve(getAgentStartAcceptance, signedIn, (_, { org }) => {
  // Counts the caller's own organisation's orders, even for the factory, which can see those of
  // others in the lists.
  const count = (orders: { organizationId: number; status: number }[], ...statuses: number[]) =>
    orders.filter(one => one.organizationId === org.id && statuses.includes(one.status)).length
  // Orders that wait for the partner's examination are in both of the first two numbers. A boot
  // order in approval isn't counted, because its next move isn't the partner's.
  return {
    pendingCount: count(acceptances.all(), atPartner, savedAtPartner),
    acceptanceCount: count(acceptances.all(), atFactory, savedAtFactory, atPartner, savedAtPartner),
    startUpCount: count(bootOrders.all(), bootStatus.toStart, bootStatus.rejected),
  }
})
