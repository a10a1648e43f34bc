/*
 * Runs one approval kind through approval and refusal, and checks how auditDetailOf turns it into
 * nodes and log entries. The tests read and advance one shared request by its title.
 */
import { expect, it } from 'vitest'
import { approvalKind } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { chainOfApprovers } from '@server/marketing/salesOrganisation'
import { decideApproval, person } from '@server/testing'
import { auditDetailOf } from './approvalLog'

const requests = approvalKind('试用申请', {})
const { member: applicant } = person(cast.salesperson)
const start = () =>
  requests.start({
    title: '试用',
    applicant,
    steps: chainOfApprovers(applicant.id, '省区', '分公司'),
    data: {},
  })
/**
 * Joins code and name, so '1001周宁' is the waiting code 1001 before 周宁, and '20' is the end entry,
 * which has no name.
 */
const shown = (approval: Parameters<typeof auditDetailOf>[0]) =>
  auditDetailOf(approval).logs.map(({ auditResult, auditorName }) => `${auditResult}${auditorName}`)

it('logs an approval up to the step in work, and to the end once it has passed', () => {
  expect(shown(start())).toEqual(['10陈立', '1001周宁'])
  const half = decideApproval('试用')
  expect(shown(half)).toEqual(['10陈立', '1周宁', '1001王海涛'])
  const { nodes, currentNodeIdStr } = auditDetailOf(half)
  // Node 0 is the submission and node 1 the step already passed.
  expect(nodes.slice(2)).toMatchObject([{ idStr: currentNodeIdStr }, { nodeType: 2 }])
  expect(shown(decideApproval('试用'))).toEqual(['10陈立', '1周宁', '1王海涛', '20'])
  start()
  expect(shown(decideApproval('试用', 'reject'))).toEqual(['10陈立', '2周宁'])
})
