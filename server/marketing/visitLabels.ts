/*
 * Serves every signed-in person the same fixed visit labels, grouped by visit result and customer
 * feedback.
 */
import { signedIn } from '@/api/audience'
import { getVisitLabels } from '@/api/marketing/crm'
import { serve } from '@server/core/serve'
import { labelCategories } from './dictionaries'

const list = labelCategories(800, {
  拜访结果: ['意向明确', '需要报价', '待二次拜访'],
  客户反馈: ['关注续航', '关注价格', '关注服务网点'],
})

serve(getVisitLabels, signedIn, () => ({ list }))
