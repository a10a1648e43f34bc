import StepBar from '@/kit/page/StepBar.vue'
import { samples } from '@/gallery/samples'

export default samples(StepBar, {
  four: { props: { steps: ['基本信息', '来访客户', '行程安排', '确认提交'], current: 2 } },
  skipped: {
    props: {
      steps: ['建联首呼', '添加微信', '需求分析', '建联再呼', '提供方案', '下定签约', '绑定订单'],
      current: 3,
      skipped: [1],
    },
  },
  failed: { props: { steps: ['提交', '审批', '发货'], current: 1, failed: 1 } },
  'to tap, in any order': {
    props: { steps: ['车辆', '工况', '结果'], current: 0, done: [1], onTap: () => {} },
  },
})
