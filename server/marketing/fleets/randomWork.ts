/*
 * Describes the fleets' part in the random work: steps that act as the province's manager, a rule
 * that must hold for the stored cases, and a way to deal with each kind of to-do. Steps draw from
 * all cases, decided ones included, so a refusal is among their possible results. The keys for
 * deciding are made with `auditorKeyOf` in the steps and read from the links in the to-dos.
 */
import * as api from '@/api/marketing/electrification'
import { cast } from '@server/core/cast'
import { expectEqual, type RandomWork } from '@server/randomWork'
import { person } from '@server/testing'
import { applications, auditorKeyOf, maintenances, preOrders } from './cases'

const zhou = person(cast.provinceManager)
const { passed, turnedDown } = api.maintainStates

/** The secrets in a link, which are all that its page needs. */
const secretsIn = (appUrl = '') =>
  Object.fromEntries(new URLSearchParams(appUrl.split('?')[1])) as Record<'code' | 'id' | 'auditor', string>

export const randomWork: RandomWork = {
  steps: {
    'decide whether a colleague looks after a fleet': dice => {
      const auditResult = dice.isLucky()
      const one = dice.oneOf(applications.all())
      // Builds the same pair of secrets that a link in this manager's to-dos would hold.
      const secrets = { code: one.secret, auditor: auditorKeyOf(one, zhou.member.id) }
      // Advice goes along with approvals too, because a refusal without it would be turned away
      // before the case is even looked up.
      return zhou(api.auditFleetServiceApply, { ...secrets, auditResult, advice: '请补充资料' })
    },
    'approve or refuse a maintenance record of a fleet': dice => {
      const one = dice.oneOf(maintenances.all())
      const secrets = { id: one.secret, auditor: auditorKeyOf(one, zhou.member.id) }
      return zhou(api.auditFleetMaintainApply, { ...secrets, status: dice.oneOf([passed, turnedDown]) })
    },
    'handle a fault of a battery': dice => {
      const { id, orderDetail } = dice.oneOf(preOrders.all())
      // Draws from the results that belong to this fault, since others are refused.
      const handleResult = dice.oneOf(api.handlingOf(orderDetail.fault_type).results)
      return zhou(api.handlePreOrder, { id: String(id), handleResult, remark: '' })
    },
    'ask for a service of a truck': dice => {
      // Borrows a truck from a battery fault, so VIN and plate belong together. The fault itself
      // stays as it is.
      const { vin, plate } = dice.oneOf(preOrders.all()).orderDetail
      return zhou(api.submitAppointment, {
        truckVin: vin,
        truckPlate: plate,
        contactMan: '高师傅',
        contactPhone: '13705710123',
        faultTypes: ['动力电池'],
        faultDescription: `第${dice.upTo(99)}号电芯过热`,
      })
    },
  },

  rules: {
    'what is decided about a fleet has its time, and nothing else has': () => () => {
      // The status and `decided` have to change together. A case that got one without the other,
      // by whatever path, shows up here with its id.
      for (const { id, status, decided } of applications.all())
        expectEqual(Boolean(decided), status !== 'UNAUDITED', `application ${id}`)
      for (const { id, status, decided } of maintenances.all())
        expectEqual(Boolean(decided), status !== api.maintainStates.waiting, `maintenance ${id}`)
    },
  },

  todos: {
    // The keys of this object equal the `bizTypeDesc` of the to-dos. Approving needs no advice, so
    // the secrets from the link are enough.
    车队服务申请: ({ appUrl }, who) =>
      who(api.auditFleetServiceApply, { ...secretsIn(appUrl), auditResult: true }),
    车队保养审批: ({ appUrl }, who) =>
      who(api.auditFleetMaintainApply, { ...secretsIn(appUrl), status: passed }),
    // This link holds a plain id and no secrets. The to-do is merely opened here, which checks
    // that its receiver may read the order.
    电池故障预工单: ({ appUrl = '' }, who) => who(api.getPreOrder, { id: appUrl.split('id=')[1] }),
  },
}
