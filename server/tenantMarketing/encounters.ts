/*
 * Serves two kinds of first contact, receptions and cold visits, with one implementation. The kind
 * supplies the endpoints, the noun for messages and the names under which status, time, photo and
 * remark are stored. A record starts open, can be edited by its owner until it is done or
 * cancelled, and may then be turned into a customer, which sets its flag to 1. The two books
 * returned at the end also give other modules the records and the monthly counts.
 */
import { omit } from 'es-toolkit'
import { customerCates, type CustomerSave } from '@/api/customerBook'
import { leasingStaff } from '@/api/tenantMarketing/crm'
import {
  canBecomeCustomer,
  coldVisits,
  encounterChecks,
  encounterStatuses,
  receptionKinds,
  receptions,
  type Encounter,
  type EncounterKind,
} from '@/api/tenantMarketing/encounters'
import type { Check } from '@/utils/checks'
import { collection, type Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { finds, pageOf } from '@server/core/lists'
import { nameOf, type Member } from '@server/core/people'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { timeOf } from '@server/marketing/demoVisits'
import { isTime } from '@server/marketing/visits/visits'
import { tenantCast } from './cast'
import { demoDemand, demoPlace } from './demoCustomers'
import { tenantDictionaries } from './dictionaries'

const { open, cancelled, done } = encounterStatuses

/** The checks that the form makes, and those of codes and times, which the page always sends right. */
const checksOf = (kind: EncounterKind, one: Encounter): Check[] => [
  ...encounterChecks(kind, one),
  [![open, cancelled, done].some(known => known === one[kind.fields.status]), `${kind.noun}状态不正确`],
  [!tenantDictionaries.entryOf('customerCate', one.customerCate), '客户类型不正确'],
  [
    kind === receptions && !tenantDictionaries.entryOf('customerSource', one.receiptionType),
    '接待类别不正确',
  ],
  [!isTime(one[kind.fields.time]), `${kind.noun}时间不正确`],
]

type Demo = [name: string, customerCate: string, daysAgo: number, status: string]

/**
 * Keys are computed from the kind's field names, so that the records look just like those that the
 * form saves. The kinds get separate phone ranges 53 apart: the second reception has 13857166053
 * and the second cold visit 13957133053.
 */
const demoEncounters = ({ noun, fields }: EncounterKind, demos: Demo[]) =>
  demos.map(([name, customerCate, daysAgo, status], nth) => ({
    name,
    customerCate,
    phone: String((noun === receptions.noun ? 13_857_166_000 : 13_957_133_000) + nth * 53),
    ...demoPlace(nth),
    receiptionCustomer: receptionKinds.first,
    receiptionType: noun === receptions.noun ? String(1 + (nth % 4)) : undefined,
    customerDemandZsyDTO: demoDemand(nth),
    [fields.status]: status,
    [fields.time]: timeOf(daysAgo, 30),
    [fields.photo]: demoPhoto(`${noun}现场`),
    [fields.remark]: status === done ? '客户现有场地年底到期，对层高和用电量比较关心，约定下周看房。' : '',
    memberId: tenantCast.officer.memberId,
  }))

/** Serves receptions or cold visits, and returns functions on their records. */
function serveEncounters(name: string, kind: EncounterKind, demos: Demo[]) {
  const { noun, fields } = kind
  const records = collection<Encounter & { memberId: number }>(name, () => demoEncounters(kind, demos))
  const mine = visible(records, `${noun}记录`, ({ memberId }, { member }) => memberId === member.id)
  // A missing time becomes an empty text, which sorts last in the list and belongs to no month in
  // count.
  const timeIn = (one: Encounter) => one[fields.time] ?? ''

  // The stored id goes out as text under the kind's own id field, and the owner as creator, so the
  // plain id and memberId are left out.
  const answerOf = (one: Stored<Encounter & { memberId: number }>): Encounter => ({
    ...omit(one, ['id', 'memberId']),
    [fields.id]: String(one.id),
    creator: one.memberId,
    creatorName: nameOf(one.memberId),
  })
  // These fields belong to the server. Without this, a form that sends flag 1 could mark its
  // record as already turned into a customer, and sent ids would be stored beside the real one.
  const storedFields = (save: Encounter) =>
    omit(save, ['flag', 'creator', 'creatorName', 'receiptionId', 'visitIdStr'])

  serve(kind.list, leasingStaff, (query, call) => {
    const status = query[fields.status]
    // The date is matched as a prefix: a day finds that day, a month such as "YYYY-MM" finds the
    // whole month, and an empty text finds everything.
    const day = query[fields.date] ?? ''
    const found = mine(call).all(
      one =>
        (!status || one[fields.status] === status) &&
        timeIn(one).startsWith(day) &&
        finds(query.nameOrPhone, one.name, one.phone),
    )
    // Newest first. Records of the same time are ordered by id, so that paging doesn't shuffle
    // them.
    found.sort((a, b) => timeIn(b).localeCompare(timeIn(a)) || b.id - a.id)
    return pageOf(found, query, answerOf)
  })

  serve(kind.detail, leasingStaff, (query, call) => answerOf(mine(call).need(query[fields.id])))

  serve(kind.add, leasingStaff, (save, { member }) => {
    refuseWrong(checksOf(kind, save))
    refuseUnless(save[fields.status] === open, `请先保存${noun}`)
    records.insert({ ...storedFields(save), memberId: member.id })
  })

  serve(kind.edit, leasingStaff, (save, call) => {
    // Ownership comes first, so someone else's record looks as if it didn't exist. The checks then
    // run on the updated record, so that fields the form didn't send are checked with their stored
    // values. A refusal takes the update back: the tests end a record right after an edit of it
    // was refused.
    const before = mine(call).need(save[fields.id])
    refuseUnless(before[fields.status] === open, `该${noun}已结束或已取消，不能修改`)
    // The time of a cold visit can't be changed, since it is part of the visit's proof.
    refuseWrong(
      checksOf(kind, records.update(before.id, { ...storedFields(save), visitTime: before.visitTime })),
    )
  })

  return {
    records,

    /** How many receptions or cold visits a member has held in a month, "YYYY-MM". */
    count: (memberId: number, month: string) =>
      records.all(
        one => one.memberId === memberId && one[fields.status] !== cancelled && timeIn(one).startsWith(month),
      ).length,

    /** Closes the record from which a customer is being made. */
    close(save: CustomerSave, member: Stored<Member>) {
      // Each book gets every saved customer, and leaves alone those that don't carry its own id
      // field. A record that doesn't exist and one of another member are refused with the same
      // message, before anything is told about its state.
      if (!save[fields.id]) return
      const record = records.get(save[fields.id])
      refuseUnless(record?.memberId === member.id, `${noun}记录不存在`)
      refuseUnless(record.flag !== 1, `该${noun}已转为客户，不能重复转换`)
      refuseUnless(canBecomeCustomer(kind, record), `已取消的${noun}不能转为客户`)
      records.update(record.id, { flag: 1 })
    },
  }
}

const { scene, fleet, person, government } = customerCates

/**
 * The tests pick the first open and the first done record of each book, so both need at least one
 * of either status, owned by the officer.
 */
export const receptionBook = serveEncounters('tenantReceptions', receptions, [
  ['杭州东泽建材', scene, 0, open],
  ['孟繁星', person, 1, open],
  ['嘉兴安途运输', fleet, 2, done],
  ['萧山区科技局', government, 4, done],
  ['傅小曼', person, 6, cancelled],
])

export const coldVisitBook = serveEncounters('tenantColdVisits', coldVisits, [
  ['杭州鑫驰钢铁', scene, 0, open],
  ['湖州众联物流', fleet, 1, done],
  ['卢建峰', person, 3, done],
  ['宁波顺捷建材', scene, 5, cancelled],
])

/** Closes the reception or cold visit from which a customer was made. Each can become one only once. */
export function closeEncounter(save: CustomerSave, member: Stored<Member>) {
  for (const book of [receptionBook, coldVisitBook]) book.close(save, member)
}
