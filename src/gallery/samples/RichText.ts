import { samples } from '@/gallery/samples'
import RichText from '@/kit/display/RichText.vue'

export default samples(RichText, {
  formatted: {
    props: { html: '<h2>保养须知</h2><ol><li>每 <b>2 万公里</b>更换机油</li><li>检查制动</li></ol>' },
  },
  'pasted with its style sheet': {
    props: {
      html: '<style>body { display: none }</style><p class="page-top">保养须知</p><p style="position: fixed; inset: 0; margin: 0; background: black">结尾</p>',
    },
  },
  empty: {},
})
