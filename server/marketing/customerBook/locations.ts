/*
 * Keeps the resident locations of customers, each of which needs a manager's approval. A submitted
 * place is stored at once as waiting, and the approval then started carries its id, so that the
 * outcome can be written back to it. While it waits, it can be neither changed nor deleted.
 */
import { isEqual, omit, pick } from 'es-toolkit'
import { maker } from '@/api/audience'
import { locationChecks, locationStatuses, mostLocations, type ResidentLocation } from '@/api/customerBook'
import { addressFields } from '@/utils/regions'
import { approvalKind } from '@server/core/approvals'
import { members } from '@server/core/people'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import {
  canModify,
  customerToChange,
  customerToRead,
  customerWith,
  ownerIdOf,
  pageOfCustomer,
} from './customers'
import type { Market } from './market'

/**
 * Just these fields are taken from what was sent, so a sender can't set the status or the
 * approval's id himself.
 */
const fields = [
  ...addressFields,
  'fullAddress',
  'longitude',
  'latitude',
  'remark',
  'attachments',
] as const satisfies (keyof ResidentLocation)[]

export function serveLocations(market: Market) {
  const { api, audience, locations } = market

  interface Asked {
    locationId: number
    customerId: number
    /** The last approved place, which holds until the change has passed. */
    approved?: Partial<ResidentLocation>
  }
  // If a change to an approved place doesn't pass, its former fields and status are written back.
  // A place that wasn't approved before has none, so it is marked as rejected.
  const approvals = approvalKind<Asked>(
    `${market.title}客户常驻地审核`,
    ({ data: { locationId, approved = { auditStatus: locationStatuses.rejected } } }, outcome) =>
      void locations.update(
        locationId,
        outcome === 'passed' ? { auditStatus: locationStatuses.approved } : approved,
      ),
  )

  // A refused place is a to-do of the applicant, or of the owner if the applicant no longer looks after the customer.
  refusalsIn(
    locations,
    ({ auditStatus, auditId }) => auditStatus === locationStatuses.rejected && auditId,
    ({ customerId }) => pageOfCustomer(market, customerWith(market, customerId)),
    (member, { customerId }, applicantId) => {
      const customer = customerWith(market, customerId)
      // Judged when the to-dos are read, so the to-do moves to the owner once the applicant loses
      // the customer.
      const isInCharge = canModify(customer, members.get(applicantId)!)
      return member.id === (isInCharge ? applicantId : ownerIdOf(customer))
    },
  )

  serve(api.qryAddressByCustomerid, maker, ({ customerId }, { member }) => {
    const { id } = customerToRead(market, customerId, member)
    return { data: locations.where('customerId', id).map(one => omit(one, ['customerId', 'auditId'])) }
  })

  serve(api.submitAddressAudit, audience, (sent, { member }) => {
    const customer = customerToChange(market, sent.customerId, member)
    const others = locations.where('customerId', customer.id)
    // A missing id matches no location, and the place then counts as new.
    const before = others.find(one => one.id === Number(sent.id))
    // Compares the address fields alone, so another remark doesn't make a new place. A rejected
    // one may be submitted again.
    const isThere = (one: ResidentLocation) => isEqual(pick(one, addressFields), pick(sent, addressFields))
    refuseWrong([
      ...locationChecks(sent),
      [before?.auditStatus === locationStatuses.waiting, '该常驻地正在审批中'],
      [
        !before && others.some(one => one.auditStatus !== locationStatuses.rejected && isThere(one)),
        '该常驻地已提交过',
      ],
      [!before && others.length >= mostLocations, `最多只能添加${mostLocations}个常驻地`],
    ])

    const location = {
      ...pick(sent, fields),
      customerId: customer.id,
      type: 2 as const, // a resident location
      auditStatus: locationStatuses.waiting,
    }
    // The order matters: the approval needs the location's id, and the location gets the
    // approval's id once that exists.
    const { id } = locations.upsert(before, location)
    const { id: auditId } = approvals.start({
      title: `客户常驻地：${customer.name}`,
      applicant: member,
      steps: { 经理审批: market.staff.managersOf(member.id) },
      data: {
        locationId: id,
        customerId: customer.id,
        approved:
          before?.auditStatus === locationStatuses.approved
            ? pick(before, [...fields, 'auditStatus'])
            : undefined,
      },
      appUrl: pageOfCustomer(market, customer),
    })
    locations.update(id, { auditId })
  })

  serve(api.deleteAddress, audience, ({ id }, { member }) => {
    const location = locations.get(id)
    refuseUnless(location, '常驻地不存在', 404)
    customerToChange(market, location.customerId, member)
    // Otherwise the open approval would end with no location to update.
    refuseUnless(location.auditStatus !== locationStatuses.waiting, '该常驻地正在审批中')
    locations.remove(location.id)
  })
}
