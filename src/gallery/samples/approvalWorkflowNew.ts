import ApprovalWorkflowNew from '@/features/approval/approvalWorkflowNew/index.vue'
import { samples } from '@/gallery/samples'

/** The numbers are those of the demo requests. */
export default samples(ApprovalWorkflowNew, {
  waiting: { props: { class: 'card', auditFlowId: '901', showLoadLoading: true } },
  rejected: { props: { class: 'card', auditFlowId: '903', subtitle: '（转派审批）' } },
  'no number': {},
})
