import WfxApproval from '@/features/approval/WfxApproval/index.vue'
import { samples } from '@/gallery/samples'

/** The numbers are those of the demo requests. */
export default samples(WfxApproval, {
  'to decide': { props: { class: 'card', auditId: '901', onlyView: false } },
  'a claim, without a pass': {
    props: { class: 'card', auditId: '901', onlyView: false, hidePass: true, isClaim: true },
  },
  'the form alone': { props: { class: 'card', auditId: '901', onlyView: false, showFlow: false } },
  passed: { props: { class: 'card', auditId: 902 } },
  rejected: { props: { class: 'card', auditId: 903, showTitle: false } },
  'no number': { props: { class: 'card', auditId: '' } },
  'unknown number': { props: { class: 'card', auditId: 1 } },
})
