/*
 * Keeps three sorts of cases about electric fleets (applications to look after one, maintenance
 * records and battery faults) and passes repair appointments to the hotline. The first two are
 * opened by links whose secrets stand in for signing in, so their endpoints are served to anybody.
 * Battery faults and appointments need a signed-in member of the sales force. A decision stores
 * its time in `decided`, and `allCases` brings the three sorts into one shape for the managers'
 * to-dos and for the development page of links.
 */
import dayjs from 'dayjs'
import { omit } from 'es-toolkit'
import { anybody, salesForce } from '@/api/audience'
import {
  appointmentChecks,
  auditFleetMaintainApply,
  auditFleetServiceApply,
  getFleetMaintainApply,
  getFleetServiceApply,
  getPreOrder,
  handlePreOrder,
  handlingOf,
  maintainStates,
  submitAppointment,
  type FleetServiceApply,
  type MaintainRecord,
  type PreOrder,
} from '@/api/marketing/electrification'
import { terminals } from '@/api/svcdesk/workOrders'
import { cast } from '@server/core/cast'
import { now, timeAgo } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { developmentRoute } from '@server/core/development'
import { demoPhoto } from '@server/core/files'
import { html, htmlPage } from '@server/core/html'
import { members, type Member } from '@server/core/people'
import { pushOutcome } from '@server/core/push'
import { steps, visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { digest, newSecret } from '@server/core/secret'
import { serve } from '@server/core/serve'
import { unitServing } from '@server/marketing/leads/leads'
import { isSalesManager, managersInCharge, isInAreaOf } from '@server/marketing/salesOrganisation'
import { decidedAs, todoSources } from '@server/office/todos'
import { typeNamed } from '@server/svcdesk/problemTypes'
import { takeReport } from '@server/svcdesk/workOrders'
import { plateOf } from '@server/trucks/trucks'
import { fleets } from './fleets'

/** A case that waits for the manager of the region in which its fleet runs. */
interface FleetCase {
  cityCode: string
  /**
   * Battery faults have no creator, so the field is optional here and required in `LinkedCase`.
   */
  creatorId?: number
  /** The time of the decision, in milliseconds. */
  decided?: number
}
/**
 * A case with links. Each link holds `secret`. A manager's link also holds his own key, which `auditorKeyOf` makes from
 * `auditor`.
 */
interface LinkedCase extends FleetCase {
  creatorId: number
  /**
   * Finds the case, and is enough for reading it.
   */
  secret: string
  /**
   * Raw material of the managers' keys. It never goes into a link itself, only its digest with a
   * manager's id does.
   */
  auditor: string
}
/**
 * Called once per seeded case, so that no two cases share their secrets.
 */
const newSecrets = () => ({ secret: newSecret(), auditor: newSecret() })

/**
 * The first two digits of a city code stand for the province, so these fleets lie in one province
 * and share its managers. The battery faults below take the fleets at index 0 to 2, so there must
 * be at least three.
 */
const demoFleets = () => fleets.all(one => one.cityCode.startsWith('33'))

/** Applications of colleagues who want to look after a fleet, for its sales or its service. */
export const applications = collection<FleetServiceApply & LinkedCase>('fleetApplications', () =>
  [cast.salesperson, cast.engineer].map(({ name, phone, memberId }, index) => ({
    ...newSecrets(),
    applyUserName: name,
    applyUserPhone: phone,
    applyUserAccount: members.get(memberId)!.domainAccount,
    fleetName: demoFleets()[index].name,
    cityCode: demoFleets()[index].cityCode,
    creatorId: memberId,
    type: index ? 'SERVICE' : 'SALES',
    createTime: timeAgo(5 + index, 'hour'),
    status: 'UNAUDITED',
  })),
)

/**
 * Two waiting records of one engineer, for the first truck of each of two fleets, with mileages of
 * 5,200 and 45,200. The work was done 30 hours ago and recorded 4 hours later. `photo` holds a
 * list as JSON text, not an array.
 */
export const maintenances = collection<MaintainRecord & LinkedCase>('fleetMaintenances', () =>
  demoFleets()
    .slice(0, 2)
    .map(({ name, cityCode, vins: [vin] }, index) => ({
      ...newSecrets(),
      vin,
      plate: plateOf(vin),
      fleetName: name,
      cityCode,
      creatorId: cast.engineer.memberId,
      maintainProject: index + 1,
      maintainTime: timeAgo(30, 'hour'),
      totalMileage: 5200 + index * 40_000,
      maintainLocation: '岚川销售服务中心',
      detail: ['齿轮油', '冷却液', '制动检查'],
      detailRemark: '更换雨刮片',
      photo: JSON.stringify(['保养单', '里程表'].map(demoPhoto)),
      creatorName: cast.engineer.name,
      creatorPhone: cast.engineer.phone,
      createTime: timeAgo(26, 'hour'),
      status: maintainStates.waiting,
    })),
)

/**
 * Goes from the city to the unit that serves it and on to that unit's managers. It is worked out
 * at each call, so a change of managers takes effect for waiting cases too.
 */
const managersFor = ({ cityCode }: FleetCase) => managersInCharge(unitServing(cityCode))

/** A manager's key, which is valid while he is in charge of the region. */
export const auditorKeyOf = ({ auditor }: LinkedCase, managerId: number) => digest(`${auditor} ${managerId}`)

/** The case to which a link leads. With `auditor`, this has to be the key of a manager in charge. */
function caseWithSecret<Case extends LinkedCase>(cases: Case[], secret: string, auditor?: string) {
  // The case is looked up before the key is tested, so an unknown secret ends in a 404 whether one
  // wants to read or to decide.
  const found = cases.find(one => one.secret === secret)
  refuseUnless(found, '记录不存在', 404)
  // A key can't be turned back into a member id, so the keys of the managers now in charge are
  // made again and compared with the one given.
  const isAuditor = (id: number) => auditorKeyOf(found, id) === auditor
  refuseUnless(auditor === undefined || managersFor(found).some(isAuditor), '您无权审批')
  return found
}

const root = '/marketing/crm/electrification'
/** Links without a manager's key are for reading. */
const pages = {
  application: `${root}/approval/index?code=`,
  maintenance: `${root}/approval/maintain?id=`,
} as const
/**
 * Used in push messages and as `bizTypeDesc` of the to-dos, by which the tests and the random work
 * pick their cases. A new wording has to be changed there too.
 */
const kinds = { application: '车队服务申请', maintenance: '车队保养审批' }
const alreadyDecided = '该申请已审批，请勿重复操作'
/**
 * Both decisions start from `UNAUDITED` alone, so a decided application can be neither decided
 * again nor reversed.
 */
const applicationSteps = steps(applications, 'status', {
  agree: [['UNAUDITED'], 'AGREED', alreadyDecided],
  refuse: [['UNAUDITED'], 'REFUSED', alreadyDecided],
})
const { waiting, passed, turnedDown } = maintainStates
const maintenanceSteps = steps(maintenances, 'status', {
  pass: [[waiting], passed, alreadyDecided],
  turnDown: [[waiting], turnedDown, alreadyDecided],
})

// `auditor` must not leave the server: with it and a member id, a reader could work out a
// manager's key. `secret` is dropped as well, as the caller has just sent it.
serve(getFleetServiceApply, anybody, ({ code }) =>
  omit(caseWithSecret(applications.all(), code), ['secret', 'auditor']),
)
serve(auditFleetServiceApply, anybody, ({ code, auditor, auditResult, advice = '' }) => {
  // A refusal needs a reason, and blanks don't count as one. An approval may come without advice.
  refuseUnless(auditResult || advice.trim(), '请填写意见')
  const apply = caseWithSecret(applications.all(), code, auditor)
  // Status, advice and time are handed over in one step, which keeps the rule that a case has
  // `decided` exactly when it no longer waits.
  applicationSteps[auditResult ? 'agree' : 'refuse'](apply, { auditAdvice: advice, decided: now() })
  // The applicant's link holds `code` without a manager's key, so he can read the outcome but not
  // decide.
  pushOutcome(
    apply.creatorId,
    kinds.application,
    apply.fleetName,
    auditResult,
    `${pages.application}${code}`,
    advice,
  )
})
serve(getFleetMaintainApply, anybody, ({ id }) =>
  omit(caseWithSecret(maintenances.all(), id), ['secret', 'auditor']),
)
serve(auditFleetMaintainApply, anybody, ({ id, auditor, status }) => {
  const record = caseWithSecret(maintenances.all(), id, auditor)
  // A status other than `passed` is taken as turning the record down.
  maintenanceSteps[status === passed ? 'pass' : 'turnDown'](record, { decided: now() })
  pushOutcome(
    record.creatorId,
    kinds.maintenance,
    record.plate,
    status === passed,
    `${pages.maintenance}${id}`,
  )
})

/** Faults of batteries. Somebody looks into each before it becomes a service order. */
export const preOrders = collection<PreOrder & FleetCase>('batteryPreOrders', () =>
  ['电芯高温预警', 'SOC过低', '单体一致性差'].map((fault_type, index) => {
    // Each fault belongs to the first truck of a different fleet.
    const {
      name,
      cityCode,
      vins: [vin],
    } = demoFleets()[index]
    // The lists of measurements run parallel to the fault types. Index 1, `SOC过低`, gets a charge
    // of 6.2 and was created 3 + 36 = 39 hours ago. A fourth fault type would need a fourth figure
    // in each list.
    return {
      cityCode,
      orderDetail: {
        fault_type,
        create_time: timeAgo(3 + index * 36, 'hour'),
        orderStatus: '待处理',
        vin,
        plate: plateOf(vin),
        fleetName: name,
        soc: [64.5, 6.2, 48][index],
        maxTemperature: [58.4, 31, 36.8][index],
        voltageGap: [0.04, 0, 0.31][index],
      },
    }
  }),
)
/**
 * Takes a stored member, not an id, and serves both the view of battery faults and the filter of
 * the to-dos.
 */
const isInCharge = (one: FleetCase, { id }: Stored<Member>) => managersFor(one).includes(id)
/**
 * Either condition is enough: the city lies in the member's sales area, or he manages the unit
 * that serves it. For others the order counts as not existing.
 */
const ownPreOrders = visible(
  preOrders,
  '预工单',
  (one, { member }) => isInAreaOf(member.id)(one.cityCode) || isInCharge(one, member),
)

serve(getPreOrder, salesForce, ({ id }, call) => ownPreOrders(call).need(id))
serve(handlePreOrder, salesForce, ({ id, handleResult, remark }, call) => {
  const order = ownPreOrders(call).need(id)
  // `handleDetail` is written once, on handling, and so doubles as the mark that the order is
  // done.
  refuseUnless(!order.handleDetail, '该预工单已处理')
  // The permitted results depend on the type of fault, so a result that fits one fault can be
  // refused for another. An empty choice is refused here too.
  refuseUnless(handlingOf(order.orderDetail.fault_type).results.includes(handleResult), '请选择处理结果')
  // The spread keeps the truck and the measurements beside the new status. The handler's name
  // comes from the session, not from the request.
  preOrders.update(order.id, {
    orderDetail: { ...order.orderDetail, orderStatus: '已处理' },
    handleDetail: { handleResult, remark, handleUserName: call.member.name },
    decided: now(),
  })
})

/** Passes an appointment for a repair to the hotline, which calls the customer and finds a station. */
serve(submitAppointment, salesForce, (appointment, call) => {
  refuseWrong(appointmentChecks(appointment))
  const { truckVin, truckPlate, faultTypes, faultDescription, contactMan, contactPhone } = appointment
  // Empty parts are dropped so that no stray commas remain: without a plate, the text goes
  // straight from the VIN to the faults.
  const told = [truckVin, truckPlate, faultTypes.join('、'), faultDescription].filter(Boolean)
  // Filed in the caller's name, so he finds it among his own reports. The first fault sets the
  // issue type: `底盘` is a type itself, while `动力电池` isn't and falls back to `三电系统`.
  takeReport(call, {
    terminalId: terminals.hotline,
    content: `服务预约：${told.join('，')}`,
    issueTypeId: typeNamed(faultTypes[0]) ?? typeNamed('三电系统')!, // most faults are parts of that type
    customerName: contactMan,
    customerPhone: contactPhone,
  })
})

/** The fields that the to-dos of all cases have. */
const todoFieldsOf = (
  { id, cityCode, creatorId, decided }: Stored<FleetCase>,
  createTime: string,
  hours = 72,
) => ({
  cityCode,
  creatorId,
  bizNo: `CD${id}`,
  submitted: createTime,
  due: dayjs(createTime).add(hours, 'hour'),
  finished: decided,
})

/** All cases with their links: those of this manager, or of the first one in charge. */
function allCases(managerId?: number) {
  // Appended to a page's prefix, which ends in `code=` or `id=`, this gives both parameters that
  // deciding needs. With a `managerId`, his key goes into every link, even for cases outside his
  // region, where it wouldn't be accepted. Callers who pass one therefore have to filter the
  // result.
  const secretsOf = (one: LinkedCase) =>
    `${one.secret}&auditor=${auditorKeyOf(one, managerId ?? managersFor(one)[0])}`
  return [
    ...applications.all().map(one => ({
      ...todoFieldsOf(one, one.createTime),
      bizTypeDesc: kinds.application,
      outcome: decidedAs(one.status === 'AGREED'),
      title: `${one.applyUserName}申请服务${one.fleetName}`,
      appUrl: `${pages.application}${secretsOf(one)}`,
    })),
    ...maintenances.all().map(one => ({
      ...todoFieldsOf(one, one.createTime),
      bizTypeDesc: kinds.maintenance,
      outcome: decidedAs(one.status === passed),
      title: `保养记录：${one.plate}`,
      appUrl: `${pages.maintenance}${secretsOf(one)}`,
    })),
    ...preOrders.all().map(one => {
      // A battery fault is due after the hours set for its type instead of the usual 72. Its link
      // holds the plain id, because its page works with the signed-in member and not with secrets.
      const { create_time, fault_type, plate } = one.orderDetail
      return {
        ...todoFieldsOf(one, create_time, handlingOf(fault_type).hours),
        bizTypeDesc: '电池故障预工单',
        title: `${fault_type}：${plate}`,
        appUrl: `${root}/orderProcess/index?id=${one.id}`,
      }
    }),
  ]
}

todoSources.push(member => {
  // Leaves early, so that no keys are made for people who aren't managers.
  if (!isSalesManager(member.id)) return []
  // Drops the cases of other regions, whose links would hold a key that `caseWithSecret` refuses.
  return allCases(member.id).filter(one => isInCharge(one, member))
})

// Shows the links that the fleets' server would send to people.
developmentRoute('fleetLinks', http => {
  // Without a manager's id, the links carry the key of the first manager in charge. The last link
  // belongs to no case and is added by hand.
  const links = [...allCases(), { title: '服务工单', appUrl: `${root}/orderProcess/serviceOrder` }]
  return http.html(
    htmlPage(
      '电动车队的链接',
      html`${links.map(({ title, appUrl }) => html`<p><a href="/#${appUrl}">${title}</a></p>`)}`,
    ),
  )
})
