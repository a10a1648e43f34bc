/*
 * Serves the lead desk of the digital marketing staff: listing leads to call, noting a call,
 * adding a lead and offering phrases to say. The handlers that read or change an existing lead
 * reach it through `mine`, which narrows the shared collection to the caller's own. Which list a
 * lead is in isn't stored: `kindOf` works it out from `followStatus` and `assigned` at each
 * request, so a lead becomes overdue merely by time passing.
 */
import dayjs from 'dayjs'
import { omit } from 'es-toolkit'
import { signedIn, withRole } from '@/api/audience'
import {
  postAddClueInit,
  postRecordOperation,
  queryRoleGroup,
  queryTalkLibraryList,
  saleAgentList,
} from '@/api/dmcrm'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { members } from '@server/core/people'
import { visible } from '@server/core/records'
import { Refusal } from '@server/core/refusal'
import { serve } from '@server/core/serve'

const marketers = withRole('SALER', 'OWNER', 'OWNERPLUS')

interface Lead {
  memberId: number
  name: string
  phone: string
  followStatus: number
  intentionCarTypeName?: string
  remark?: string
  /** In milliseconds. */
  assigned: number
}

const hour = 3_600_000
const models = ['KT500 牵引车', 'KT460 自卸车', 'KT380 载货车']
/**
 * Demo phone numbers leave ten places per member: member 3 gets 13600136030 to 13600136038 and
 * member 4 starts at 13600136040. More than ten names would make neighbouring members share
 * numbers.
 */
const people = ['马老板', '高建国', '林志远', '郑先生', '胡海波', '罗师傅', '曾庆丰', '彭磊', '蒋大伟']
const remarks = ['跑长途煤炭，关心油耗', '想置换旧车，等报价', '下周到店看车']

/** People in digital marketing, each with leads at all stages. */
const leads = collection<Lead>('clues', () =>
  members
    .all(({ digitalMarketingRole }) => digitalMarketingRole !== 'NONE')
    .flatMap(({ id: memberId }) =>
      people.map((name, index) => ({
        memberId,
        name,
        phone: String(13_600_136_000 + memberId * 10 + index),
        followStatus: index % 3 === 1 ? 20 + (index % 2) * 10 : 10,
        intentionCarTypeName: models[index % models.length],
        ...(index % 3 === 1 && { remark: remarks[index % remarks.length] }),
        assigned: now() - (index % 3 === 2 ? 30 + index : index + 1) * hour,
      })),
    ),
)

/** Who isn't called within a day is overdue. */
const kindOf = ({ followStatus, assigned }: Lead) =>
  followStatus > 10 ? 1 : now() - assigned > 24 * hour ? 2 : 0

const mine = visible(leads, '线索', (lead, { member }) => lead.memberId === member.id)

serve(saleAgentList, marketers, ({ nameOrPhone, commissionType, ...page }, call) => {
  const found = mine(call).all(
    lead => kindOf(lead) === commissionType && finds(nameOrPhone, lead.name, lead.phone),
  )
  return pageOf(found.toReversed(), page, lead => ({
    ...omit(lead, ['memberId', 'assigned']),
    assignTime: dayjs(lead.assigned).format('YYYY-MM-DD HH:mm:ss'),
  }))
})

// Only the first call changes the status, from 10 to 20. Later calls leave it alone, so a lead at
// 30 isn't set back.
serve(postRecordOperation, marketers, ({ id }, call) => {
  const lead = mine(call).need(id)
  if (lead.followStatus === 10) leads.update(lead.id, { followStatus: 20 })
})

// The phone must be exactly 11 digits and new among the leads of all members, not just the
// caller's.
serve(postAddClueInit, marketers, ({ name, phone }, { member }) => {
  if (!name.trim() || !/^\d{11}$/.test(phone)) throw new Refusal('请填写客户姓名和电话')
  if (leads.find(lead => lead.phone === phone)) throw new Refusal('该客户已有线索')
  leads.insert({ memberId: member.id, name, phone, followStatus: 10, assigned: now() })
})

const scripts = {
  first: [
    '您好，我是Korvel卡车的销售顾问，看到您在了解我们的车型。',
    '您主要跑什么线路，拉什么货？',
    '方便加个微信吗？我把配置和报价发给您。',
  ],
  again: ['上次给您的方案，您看得怎么样了？', '这周店里有试驾车，约个时间体验一下？'],
}
// The ids count from 1 within the chosen list, so the same id means another phrase once the lead
// has been called.
serve(queryTalkLibraryList, marketers, ({ clueId }, call) => {
  const { followStatus } = mine(call).need(clueId)
  const texts = followStatus === 10 ? scripts.first : scripts.again
  return { data: texts.map((content, index) => ({ id: index + 1, content })) }
})

/** The group of those who are to get to know the AI assistant. */
const invited = 8240
serve(queryRoleGroup, signedIn, (_, { member }) =>
  member.digitalMarketingRole === 'SALER' ? [{ groupId: invited }] : [],
)
