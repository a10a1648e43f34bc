import { groupBy } from 'es-toolkit'
import { expect } from 'vitest'
import { salesReplacementApi } from '@/api/marketing/visits'
import { tenantReplacementApi } from '@/api/tenantMarketing/crm'
import { cardsInMonth, visitStatuses } from '@/api/visits'
import { emptyAddress } from '@/features/visits/visitRecord'
import { approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import type { RandomWork } from '@server/randomWork'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantVisits } from '@server/tenantMarketing/visits'
import { person } from '@server/testing'
import { salesVisits } from '../salesVisits'
import { dayOf } from './visits'

const markets = [
  {
    api: salesReplacementApi,
    visits: salesVisits.visits,
    people: [cast.salesperson, cast.secondSalesperson],
  },
  {
    api: tenantReplacementApi,
    visits: tenantVisits.visits,
    people: [tenantCast.officer, tenantCast.colleague],
  },
].map(({ people, ...market }) => ({ ...market, people: people.map(person) }))

const kinds = ['销售拜访补卡', '招商拜访补卡']
const cards = () => approvals.all(one => kinds.includes(one.kind))

export const randomWork: RandomWork = {
  steps: {
    async 'complete a visit that has timed out'(dice) {
      const { api, visits, people } = dice.oneOf(markets)
      const who = dice.oneOf(people)
      const { id: visitId } = dice.oneOf(await who(api.getVisitBukaList))
      return who(api.visitBuka, {
        visitId,
        bukaType: '1',
        customerId: '',
        customerName: '',
        intervieweeId: '',
        intervieweeName: '',
        intervieweePhone: '',
        goalList: [],
        visitContent: '谈了明年的采购',
        visitContents: { items: [] },
        endAttachments: [{ url: demoPhoto('现场'), fileName: '现场.svg' }],
        endAddress: {
          ...emptyAddress(),
          address: '门口',
          remark: '手机没电',
          actTime: `${dayOf(visits.get(visitId)!)} 23:30:00`,
        },
      })
    },
  },

  rules: {
    'a visit has one replacement card, and a month no more than there are': () => () => {
      const standing = cards().filter(one => one.state === 'waiting' || one.state === 'passed')
      const isRepeated = (names: string[]) => new Set(names).size < names.length
      expect(isRepeated(standing.map(one => `${one.kind} ${one.data.visitId}`))).toBe(false)
      const months = groupBy(standing, one => `${one.kind} ${one.applicantId} ${one.createTime.slice(0, 7)}`)
      expect(Object.entries(months).filter(([, some]) => some.length > cardsInMonth)).toEqual([])
    },
    'a visit whose card has passed is completed': () => () => {
      for (const [index, { visits }] of markets.entries())
        for (const { kind, state, data } of cards())
          if (kind === kinds[index] && state === 'passed')
            expect(visits.get(Number(data.visitId))!.status).toBe(visitStatuses.completed)
    },
  },
}
