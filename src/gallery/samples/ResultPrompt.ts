import ResultPrompt from '@/kit/page/ResultPrompt.vue'
import { samples } from '@/gallery/samples'

export default samples(ResultPrompt, {
  success: { props: { title: '提交成功' } },
  warning: {
    props: { status: 'warning', title: '未完成', content: '有未完成项,请完成后再提交', text: '知道了' },
  },
  fail: { props: { status: 'fail', title: '提交失败', content: '有不合格项，请整改后再提交' } },
  'unknown status': { props: { status: 'other', title: '保存成功' } },
})
