import { currentStep, isOperation, openTasks, type Approval } from '@server/core/approvalFlow'
import { decide, waitingApprovals } from '@server/core/approvals'
import type { Stored } from '@server/core/database'
import { developmentRoute } from '@server/core/development'
import { html, htmlPage } from '@server/core/html'
import { members } from '@server/core/people'
import { refuseUnless } from '@server/core/refusal'

/** Most requests are decided outside the app. Developers decide them on this page, as one of the people asked. */
const form = (approval: Stored<Approval>) =>
  html`<form method="post">
    <h2>${approval.title}</h2>
    <p>
      <small>
        ${approval.kind} · ${members.get(approval.applicantId)?.name} · ${approval.createTime} ·
        ${currentStep(approval)!.name}
      </small>
    </p>
    <input type="hidden" name="id" value="${approval.id}" />
    <select name="account" aria-label="审批人">
      ${openTasks(approval).map(({ account, name }) => html`<option value="${account}">${name}</option>`)}
    </select>
    <input name="comment" placeholder="审批意见" />
    <button name="operation" value="completion">通过</button>
    <button name="operation" value="reject">驳回</button>
  </form>`

developmentRoute('approvals', http => {
  const waiting = waitingApprovals()
  return http.html(htmlPage('待审批', waiting.length ? waiting.map(form) : '没有待审批的申请'))
})

// For stories, which decide requests by their titles.
developmentRoute('approvals.json', http =>
  http.json(
    waitingApprovals().map(approval => ({
      id: approval.id,
      kind: approval.kind,
      title: approval.title,
      accounts: openTasks(approval).map(({ account }) => account),
    })),
  ),
)

developmentRoute(
  'approvals',
  async http => {
    const { id, account, operation, comment } = (await http.req.parseBody()) as Record<string, string>
    refuseUnless(isOperation(operation), '不支持该操作')
    decide(id, account, operation, { comment })
    return http.redirect('approvals', 303)
  },
  'post',
)
