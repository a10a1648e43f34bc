import { getAiTocen, queryAgentNoRemind, saveAgentNoRemind } from '@/api/common'
import { collection } from '../core/database'
import { newSecret } from '../core/secret'
import { serve } from '../core/serve'

serve(getAiTocen)(() => ({ data: { token: newSecret() } }))

/** Who wants no reminder of the AI assistant, and for what kind of organisation. */
const refusals = collection<{ userId: number; categoryId: number }>('assistantRefusals')
const refusalOf = (userId: number, categoryId: number) =>
  refusals.find(one => one.userId === userId && one.categoryId === categoryId)

serve(queryAgentNoRemind)(({ categoryId }, { user }) => Boolean(refusalOf(user.id, Number(categoryId))))
serve(saveAgentNoRemind)(({ categoryId }, { user }) => {
  if (!refusalOf(user.id, categoryId)) refusals.insert({ userId: user.id, categoryId })
})
