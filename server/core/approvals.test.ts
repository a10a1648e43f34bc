/*
 * Runs requests through the approval flow and checks who is asked, who may act and how a request
 * ends. The tests share one kind of request, whose effects write each outcome into `ended`, so an
 * empty list means that nothing has ended yet. A test starts a request with its steps, then acts
 * on it through the app's API, through `decideApproval` with part of the title, or through
 * `decide` with an exact account. The later groups check who steps in for a missing or unsuitable
 * handler, who may read a request, and the development page.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import {
  getRejectActivityList,
  getWfxAudit,
  initiatorWithdraw,
  postWfxAudit,
  workflowAuditLog,
} from '@/api/workflow/audit'
import { at, cast, orgs } from '@server/core/cast'
import { salesCast } from '@server/marketing/cast'
import { managersOf } from '@server/marketing/salesOrganisation'
import { stationStaff } from '@server/stations/cast'
import { backend, decideApproval, person, refused } from '@server/testing'
import { currentStep, type Decision } from './approvalFlow'
import { approvalKind, approvals, decide } from './approvals'
import { tasksFor } from './approvers'
import { members } from './people'
import { Refusal } from './refusal'

const ended: string[] = []
/**
 * Registered once, when the module loads, since a kind belongs to the whole process and not to a
 * single test. The customer "gone" makes the effect throw, which stands for a kind that refuses a
 * decision.
 */
const requests = approvalKind<{ customer: string }>('test', {
  passed({ data }) {
    if (data.customer === 'gone') throw new Refusal('客户不存在')
    ended.push(`${data.customer} passed`)
  },
  rejected: ({ data }) => void ended.push(`${data.customer} rejected`),
  withdrawn: ({ data }) => void ended.push(`${data.customer} withdrawn`),
})

beforeEach(() => {
  // Empties the array in place, because the effects above hold on to this very array.
  ended.length = 0
})

const applicant = () => person(cast.serviceAdvisor)
const member = (account: string) => members.find(one => one.domainAccount === account)!

/**
 * Keys of `steps` are step names, and their order is the order of the steps. In the lists, a
 * string is a position or role and a number is a member's id. The customer ends up in the title,
 * by which `decideApproval` is told which request is meant.
 */
const start = (steps: Record<string, (string | number)[]>, customer = 'A') =>
  requests.start({
    title: `request for ${customer}`,
    applicant: applicant().member,
    steps,
    data: { customer },
  })

/**
 * Gives undefined once no step is open, which the loop over the remaining steps relies on to stop.
 */
const stepOf = (id: number) => currentStep(approvals.get(id)!)?.name

describe('a request', () => {
  it('goes from step to step in the app, and ends with what its kind does', async () => {
    const { id } = start({ manager: ['区域经理'], seller: [member('u102').id] })
    const [lin, zhou, chen] = [applicant(), person(cast.provinceManager), person(cast.salesperson)]
    const look = async () => (await lin(getWfxAudit, { auditId: String(id) }))!.data!
    const pass = async (who: typeof lin, taskId: string) =>
      who(postWfxAudit, {
        operation: 'completion',
        instanceId: id,
        taskId,
        comment: 'ok',
        targetDomainAccount: '',
      })

    const first = await look()
    expect(first.instanceStatus).toMatchObject({ handler: 'u103', instanceId: id })
    // The first entry is the submission itself. The last step has no handlers here until the
    // request reaches it.
    expect(first.instanceInfo.map(({ handlers }) => handlers.map(one => one.userName))).toEqual([
      ['林晓航'],
      ['周宁'],
      [],
    ])
    const { taskIds } = first.instanceStatus!
    // Chen is asked in the second step, so he can't act while the first is open.
    await refused(pass(chen, taskIds), 403)
    await pass(zhou, taskIds)
    await refused(pass(zhou, taskIds), 403)
    // It is Chen's turn by now, but this id belongs to the first step's task. He has to look again
    // to get his own.
    await refused(pass(chen, taskIds), 403)
    expect(ended).toEqual([])
    await pass(chen, (await look()).instanceStatus!.taskIds)
    expect(ended).toEqual(['A passed'])
    const { flowIsEnd, instanceStatus } = await look()
    expect([flowIsEnd, instanceStatus]).toEqual([true, undefined])
    const log = await lin(workflowAuditLog, { auditId: id })
    // Submitting and passing share one `operType`, so the applicant's row also has 3.
    expect(log!.data!.map(one => [one.userName, one.operType, one.comment])).toEqual([
      ['林晓航', 3, ''],
      ['周宁', 3, 'ok'],
      ['陈立', 3, 'ok'],
    ])
  })

  // `then` lists the open step after the rejection and after each further pass. A lone undefined
  // means that the rejection ended the request.
  it.each<[what: string, decision: Decision, then: (string | undefined)[]]>([
    ['to the applicant: the end', {}, [undefined]],
    ['for good', { activityId: 'one', isAbandon: true }, [undefined]],
    ['and straight here again', { activityId: 'one', doJump: 0 }, ['one', 'three', undefined]],
    [
      'past what has passed',
      { activityId: 'one', doJump: 2, skipPassedNode: true },
      ['one', 'three', undefined],
    ],
    ['through every step', { activityId: 'one', doJump: 2 }, ['one', 'two', 'three', undefined]],
  ])('is sent back %s', async (_, decision, then) => {
    const { id } = start({ one: ['区域经理'], two: ['销售代表'], three: ['区域经理'] })
    // Two passes lead to "three", from where every row sends the request back. Steps "one" and
    // "three" fall to the same person, who still has to act in both.
    decideApproval('for A')
    decideApproval('for A')
    const targets = await applicant()(getRejectActivityList, { instanceId: id, taskId: '' })
    expect(targets!.data!.map(({ activityId }) => activityId)).toEqual(['提交申请', 'one', 'two'])
    decideApproval('for A', 'reject', decision)
    const steps = [stepOf(id)]
    while (steps.at(-1)) {
      decideApproval('for A')
      steps.push(stepOf(id))
    }
    expect(steps).toEqual(then)
    // With ['one', 'three', undefined] the request was passed in the end, and `ended` holds that
    // one entry: being sent back on the way ran no effect.
    expect(ended).toEqual([then.length > 1 ? 'A passed' : 'A rejected'])
  })

  it('is handed on, and signed by everybody who was asked', () => {
    // Two positions make two groups, so one signature from each is needed, unlike two people in
    // the same position.
    const { id } = start({ one: ['区域经理', '销售代表'] })
    // No account, and that of somebody who has left.
    for (const targetDomainAccount of [[], 'u108'])
      expect(() => decideApproval('for A', 'transfer', { targetDomainAccount })).toThrow('找不到该人员')
    for (const operation of ['transfer', 'countersign'] as const)
      expect(() => decideApproval('for A', operation, { targetDomainAccount: 'u101' })).toThrow('自己的申请')
    decideApproval('for A', 'transfer', { targetDomainAccount: 'u104' })
    decideApproval('for A')
    // By now the task is with u104, who can't ask himself to sign as well.
    expect(() => decideApproval('for A', 'countersign', { targetDomainAccount: 'u104' })).toThrow(
      '当前审批人',
    )
    decideApproval('for A', 'countersign', { targetDomainAccount: 'u105' })
    // u104 has agreed by countersigning, but u105 still has to sign.
    expect(ended).toEqual([])
    decideApproval('for A')
    expect(ended).toEqual(['A passed'])
    expect(approvals.get(id)!.log.map(one => `${one.account} ${one.act}`)).toEqual([
      'u101 submitted',
      'u103 transferred',
      'u102 passed',
      'u104 countersigned',
      'u105 passed',
    ])
  })

  it('needs only one of several people in a position: the nearest, but never its applicant', () => {
    const { id } = start({ one: ['服务工程师'], two: ['服务顾问'] })
    const accounts = approvals.get(id)!.steps.map(({ tasks }) => tasks.map(one => one.account))
    // Index 0 is the submission. All engineers of the applicant's own station are asked, and those
    // of the other station are left out. In the next step u101 is dropped as the applicant, which
    // leaves u106.
    expect(accounts[1].length).toBeGreaterThan(1)
    expect(accounts[2]).toEqual(['u106'])
    decideApproval('for A')
    decideApproval('for A')
    expect(ended).toEqual(['A passed'])
  })

  it('of somebody who leads a station beside his own work is not decided by those whom he leads', () => {
    const engineer = members.get(cast.engineer.memberId)!
    // Works on a copy with other roles, so the stored member stays as it is. As a 服务经理 the
    // engineer leads the 主管, and the task moves up to the next position.
    const asked = (roles: string[]) => tasksFor('主管', { ...engineer, roles }).map(one => one.name)
    expect([asked([]), asked(['服务经理'])]).toEqual([[cast.supervisor.name], [cast.stationManager.name]])
  })

  it('can be signed by two of them, if the first to act wants that', () => {
    const { id } = start({ one: ['销售助理'], two: ['区域经理'] })
    const [first, second] = approvals.get(id)!.steps[1].tasks.map(one => one.account)
    // A plain pass by the first would settle the step for the whole group. Countersigning keeps it
    // open until the second has acted, too.
    decide(id, first, 'countersign', { targetDomainAccount: second })
    expect(stepOf(id)).toBe('one')
    decide(id, second, 'transfer', { targetDomainAccount: 'u103' }) // u103 also decides the next step
    decide(id, 'u103', 'completion')
    expect(stepOf(id)).toBe('two')
  })

  it('of the head of a branch needs one of the other heads, who are asked once each', () => {
    const { member: applicant } = person(cast.branchHead)
    const { steps } = requests.start({
      title: 'request for A',
      applicant,
      steps: { manager: managersOf(applicant.id) },
      data: { customer: 'A' },
    })
    const asked = steps[1].tasks.map(one => one.memberId)
    expect(asked).toContain(salesCast.twoBranchesHead.memberId)
    // Somebody who was asked twice would make the list longer than its set.
    expect(asked).toEqual([...new Set(asked)])
    decideApproval('for A')
    expect(ended).toEqual(['A passed'])
  })

  // For the supervisor, nobody else at the station is 主管, so 服务经理 is tried and gives member 1040.
  // For the social station both are vacant, and 站长 gives 1041, the same man in his other job. In
  // the last row the ids differ, 1501 and 1500, but the account is the same, so the task goes to
  // the 总经理.
  it.each([
    ['the only one in the position', cast.supervisor, '主管', cast.stationManager],
    [
      'somebody whose station has nobody in it',
      cast.socialEngineer,
      '主管',
      at(cast.stationManager, orgs.socialStation),
    ],
    ['the head of the only one in the position', cast.stationManager, '主管', cast.headquarters],
    ["a station's head", stationStaff.wenzhou.head, '主管', cast.headquarters],
    [
      'who would decide in another organisation',
      at(cast.headquarters, orgs.abroad),
      cast.headquarters.memberId,
      salesCast.administrator,
    ],
  ])('goes to the next superior of %s', (_, applicant, handler, superior) => {
    const { steps } = requests.start({
      title: '',
      applicant: person(applicant).member,
      steps: { one: [handler] },
      data: { customer: 'A' },
    })
    expect(steps[1].tasks.map(one => one.memberId)).toEqual([superior.memberId])
  })

  it('is refused where nobody is asked', () => {
    // Compares counts because the collection starts with demo requests. The approval is built
    // before it is inserted, so a failure there stores nothing.
    const count = approvals.all().length
    expect(() => start({ manager: [] })).toThrow('找不到审批人')
    expect(approvals.all()).toHaveLength(count)
  })

  it('is taken back by its applicant alone, while it waits', async () => {
    const { id } = start({ one: ['区域经理'] })
    const take = { auditId: id, remark: '' }
    // Being asked to decide gives no right to withdraw.
    await refused(person(cast.provinceManager)(initiatorWithdraw, take), 403)
    await applicant()(initiatorWithdraw, take)
    await refused(applicant()(initiatorWithdraw, take), '审批已结束，不能撤回')
    expect(ended).toEqual(['A withdrawn'])
    expect(() => decide(id, 'u103', 'completion')).toThrow('请核对后再审批')
  })

  it('stays as it was when its kind refuses the decision', () => {
    const { id } = start({ one: ['区域经理'] }, 'gone')
    expect(() => decideApproval('gone')).toThrow('客户不存在')
    // The effect runs before the new state is saved, and within the same transaction, so its error
    // leaves the request open.
    expect(approvals.get(id)!.state).toBe('waiting')
  })

  it('is shown to the people around it', async () => {
    const { id } = start({ one: ['区域经理'] })
    for (const reader of [cast.engineer, cast.provinceManager])
      await expect(person(reader)(getWfxAudit, { auditId: id })).resolves.toBeTruthy()
    // This is the manager in his other organisation: he was not asked, and the request comes from
    // another station.
    await refused(person(at(cast.stationManager, orgs.socialStation))(getWfxAudit, { auditId: id }), 403)
    await refused(applicant()(getWfxAudit, { auditId: 1 }), 404)
  })

  it('is read in any organisation of whoever was asked', async () => {
    const { id } = requests.start({
      title: '',
      applicant: person(cast.socialEngineer).member,
      steps: { one: ['站长'] },
      data: { customer: 'A' },
    })
    // The task names member 1041, while he reads as 1040. What links the two is his account.
    await expect(person(cast.stationManager)(getWfxAudit, { auditId: id })).resolves.toBeTruthy()
  })
})

it('is decided on the development page as a chosen person', async () => {
  const { id } = start({ one: ['区域经理'] }, '<b>')
  const page = await (await backend.request('/development/approvals')).text()
  // The title is escaped in the page, while the data keeps the raw text, as `ended` shows below.
  expect(page).toContain('request for &lt;b&gt;')
  const body = new URLSearchParams({ id: String(id), account: 'u103', operation: 'completion' })
  const decideIt = () => backend.request('/development/approvals', { method: 'POST', body })
  expect((await decideIt()).status).toBe(303)
  expect(ended).toEqual(['<b> passed'])
  // The same form sent again meets a request that has ended, and the refusal comes back as a page
  // with a heading.
  const refusal = await decideIt()
  expect([refusal.status, await refusal.text()]).toEqual([403, expect.stringMatching(/<h1>.+<\/h1>/)])
})
