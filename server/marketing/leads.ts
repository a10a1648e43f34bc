import { collection, type Stored } from '../core/database'
import { members, type Member } from '../core/people'
import { Refusal } from '../core/refusal'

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

/** Ends a lead of the member: it has become a customer, or was one already. */
export function takeLead(number: string, member: Stored<Member>, state: 'converted' | 'closed') {
  const lead = leads.find(one => one.number === number && one.memberId === member.id)
  if (!lead) throw new Refusal('线索不存在')
  if (lead.state !== 'open') throw new Refusal('线索已关闭')
  leads.update(lead.id, { state })
}
