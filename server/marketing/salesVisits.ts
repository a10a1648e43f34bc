/*
 * Sets up the visits of the sales market. The dictionaries are filled first, then salesVisits
 * joins the API, the customer book and the rules that are this market's own, and the calls after
 * it attach to-dos, replacement cards and voices to that same object. Several seeds are functions
 * because they refer to constants that have no value yet while salesVisits is being built.
 */
import { salesForce } from '@/api/audience'
import { demoCustomerId } from '@/api/earlierCustomers'
import { salesReplacementApi, salesTodoApi, salesVisitApi } from '@/api/marketing/visits'
import { talkCheck, visitTypes } from '@/api/visits'
import { cast } from '@server/core/cast'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { isContactPhone } from '@/utils/phoneNumbers'
import { demoEarlierVisits } from './demoEarlierVisits'
import { customersOf, demoApplications, demoTodos, demoVisits } from './demoVisits'
import { salesDictionaries } from './dictionaries'
import { noteContact, ownLead, regionalLeads } from './leads/leads'
import { salesMarket } from './salesCustomers'
import { chainOfApprovers } from './salesOrganisation'
import { serveVisits } from './visits'
import { serveReplacementCards } from './visits/replacementCards'
import { serveVisitTodos } from './visits/todos'
import { visitMarketOf, type VisitMarket } from './visits/visits'
import { judgeTopic, serveVoices } from './voices'

// Most of these dictionaries are used in the other markets, too, with `tablesOf`.
salesDictionaries.add({
  visitGoalOffline: {
    1: '了解用车需求',
    2: '介绍新车型',
    3: '试驾邀约',
    4: '洽谈报价',
    5: '客情维护',
    6: '其他',
  },
  visitGoalCustomerTransactionWork: { 1: '合同签订', 2: '交车上牌', 3: '回款跟进', 4: '售后协调', 5: '其他' },
  visitGoalInnerTransactionWork: { 1: '内部会议', 2: '产品培训', 3: '市场活动', 4: '其他' },
  visitGoalStranger: { 1: '初次建立联系' },
  visit_option: { 1: '商务洽谈', 2: '用餐', 3: '娱乐', 4: '其他' },
  soundType: { 1: '投诉', 2: '建议', 3: '咨询', 4: '表扬' },
  productType: { 1: '牵引车', 2: '自卸车', 3: '搅拌车', 4: '充换电设备' },
  reportDailyExpenseType: { 1: '招待费', 2: '差旅费', 3: '考察费', 99: '其他' },
  travel_expenses: { 1: '交通费', 2: '住宿费', 3: '过路过桥费' },
  inspection_fee: { 1: '交通费', 2: '住宿费', 3: '餐饮费' },
  visitBukaType: { 1: '超时关闭补卡' },
  visit_pending_status: { 1: '未完成', 2: '已超期', 3: '超期后升级', 4: '审批中', 5: '已完成' },
})

function earlierVisits() {
  const { memberId } = cast.salesperson
  // The slices below pick by position, indexes 19 to 21 and 15 to 16, so another order or length
  // of this list changes which customers have earlier visits.
  const customers = customersOf(memberId)
  // Flat visits can only be opened from a customer's earlier page, and its tile on the workbench opens this customer.
  const [onTile] = salesMarket.customers.demo(one => one.id === demoCustomerId)
  return [
    ...demoEarlierVisits(memberId, customers.slice(19, 22), 1),
    ...demoEarlierVisits(memberId, [...customers.slice(15, 17), onTile]),
  ]
}

export const salesVisits: VisitMarket = serveVisits(
  visitMarketOf({
    name: 'sales',
    api: salesVisitApi,
    book: salesMarket,
    audience: salesForce,
    rules: {
      // The two datums lie up to several hundred metres apart in mainland China, so reading a
      // position in the wrong one misplaces it.
      datumOf: ({ version }) => (version === 3 ? 'WGS-84' : 'GCJ-02'),
      checkEnd(visit) {
        // A visit without content is judged as an empty text, and the verdict refuses the visit
        // only if customerSound is 1.
        const { flag, message } = judgeTopic(visit.visitContent ?? '')
        // Only these visits ask about the talk. Earlier ones, and those to leads, have pages of their own.
        const asksTalk = visit.version === 3 && visit.visitType !== visitTypes.lead
        refuseWrong([[visit.customerSound === 1 && !flag, message], ...(asksTalk ? [talkCheck(visit)] : [])])
      },
      leadOf({ clueNum, cluePhone = '' }, memberId) {
        // The name is taken from the lead itself, so the request supplies just the number of the
        // lead and the phone.
        const { name } = ownLead(clueNum, memberId)
        refuseUnless(isContactPhone(cluePhone), '请输入手机号')
        return { clueNum, clueName: name, cluePhone }
      },
      leadsOf: customerId => regionalLeads.where('customerId', customerId).map(one => one.number),
      // A visit without a lead has no clueNum and leaves no note.
      afterEnd({ clueNum, memberId }) {
        if (clueNum) noteContact(regionalLeads.only({ number: clueNum }), '完成线索拜访', memberId)
      },
    },
    seed: () => [...demoVisits(), ...earlierVisits()],
    // The arrow delays reading startTodoApproval, which is assigned further down. Running this
    // seed before then would throw a ReferenceError.
    todoSeed: () => demoTodos(salesVisits, startTodoApproval),
  }),
)

const startTodoApproval = serveVisitTodos(salesVisits, salesTodoApi)

serveReplacementCards(salesVisits, {
  api: salesReplacementApi,
  stepsOf: memberId => chainOfApprovers(memberId, '省区经理审批', '分总审批'),
  seed: () => demoApplications(salesVisits),
})

serveVoices(salesVisits)
