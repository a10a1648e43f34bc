import WfxApproval from '@/components/WfxApproval/index.vue'
import { samples } from '@/gallery/samples'

/** The numbers are those of the demo requests. */
export default samples(WfxApproval, {
  'to decide': { props: { auditId: '901', onlyView: false } },
  'a claim, without a pass': { props: { auditId: '901', onlyView: false, hidePass: true, isClaim: true } },
  'the form alone': { props: { auditId: '901', onlyView: false, showFlow: false } },
  passed: { props: { auditId: 902 } },
  rejected: { props: { auditId: 903, showTitle: false } },
  'no number': { props: { auditId: '' } },
  'unknown number': { props: { auditId: 1 } },
})
