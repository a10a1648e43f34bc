import { collection, type Stored } from '@server/core/database'
import { members, type Member } from '@server/core/people'
import { Refusal } from '@server/core/refusal'

interface Lead {
  /** As people see it. */
  number: string
  memberId: number
  state: 'open' | 'converted' | 'closed'
}

export const leads = collection<Lead>('leads', () =>
  members
    .all(one => one.orgId === 12)
    .flatMap(({ id }) =>
      [1, 2, 3].map(nth => ({
        number: `XS${id}${String(nth).padStart(3, '0')}`,
        memberId: id,
        state: 'open',
      })),
    ),
)

/** An open lead of the member, which `endLead` ends when its work is done. Nothing for a form without one. */
export function openLead(number: string | null | undefined, member: Stored<Member>) {
  if (!number) return
  const lead = leads.find(one => one.number === number && one.memberId === member.id)
  if (!lead) throw new Refusal('线索不存在')
  if (lead.state !== 'open') throw new Refusal('线索已关闭')
  return lead
}

export const endLead = (lead: Stored<Lead> | undefined, state: 'converted' | 'closed') =>
  lead && leads.update(lead.id, { state })
