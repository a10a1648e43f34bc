import dayjs from 'dayjs'
import { factoryService } from '@/api/audience'
import { acceptanceStatus, bootStatus } from '@/api/handovers'
import { approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import type { Member } from '@server/core/people'
import { isOneOf } from '@server/core/standing'
import { sentBackBy, todosAbout } from '@server/office/todos'
import { acceptances } from './acceptance'
import { bootOrders, type Shipment } from './bootOrders'

const { atFactory, savedAtFactory, atPartner, savedAtPartner } = acceptanceStatus

/** Returns the function that makes to-dos of the orders in these statuses, by default for the partner's people. */
const todosIn =
  (
    statuses: number[],
    bizTypeDesc: string,
    page: string,
    isFor = (member: Stored<Member>, { organizationId }: Shipment) => organizationId === member.orgId,
  ) =>
  (
    orders: Stored<Shipment & { code: string; status: number; approvalId?: number }>[],
    member: Stored<Member>,
  ) =>
    orders
      .filter(order => statuses.includes(order.status) && isFor(member, order))
      .map(({ id, code, vin, countryName, createTime, waitsSince = createTime, approvalId }) => ({
        creatorId: cast.headquarters.memberId,
        bizNo: code,
        bizTypeDesc,
        title: `${countryName} ${vin}`,
        appUrl: `${page}?id=${id}`,
        submitted: waitsSince,
        due: dayjs(waitsSince).add(30, 'day'),
        sentBack: sentBackBy(approvals.get(approvalId)),
      }))

// A truck has to be accepted by the factory's service people, then accepted by its partner, and then started there.
todosAbout(
  acceptances,
  todosIn([atFactory, savedAtFactory], '出厂验收', '/svcdesk/acceptanceOrder/check', member =>
    isOneOf(factoryService, member),
  ),
)
todosAbout(
  acceptances,
  todosIn([atPartner, savedAtPartner], '收车验收', '/serviceStation/acceptanceOrder/check'),
)
todosAbout(
  bootOrders,
  todosIn([bootStatus.toStart, bootStatus.rejected], '交机单', '/serviceStation/bootOrder/edit'),
)
