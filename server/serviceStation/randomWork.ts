/*
 * Offers two random steps, deciding or withdrawing a waiting approval request whose title matches
 * one of this area's patterns.
 */
import { waitingApprovals, withdraw } from '@server/core/approvals'
import { members } from '@server/core/people'
import { decideRandomly, type Dice, type RandomWork } from '@server/randomWork'

const isOurs = (title: string) => /终端销售|三方付款|借件单|核销单|申请 |异常完工/.test(title)
const ourRequest = ({ oneOf }: Dice) => oneOf(waitingApprovals().filter(one => isOurs(one.title)))

export const randomWork: RandomWork = {
  steps: {
    'decide a request': dice => decideRandomly(ourRequest(dice), dice),
    'withdraw a request': dice => {
      // The withdrawal is made in the name of the member who applied.
      const { id, applicantId } = ourRequest(dice)
      return withdraw(id, members.get(applicantId)!)
    },
  },
}
