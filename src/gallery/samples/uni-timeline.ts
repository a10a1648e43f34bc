import UniTimeline from '@/spare/uni-timeline.vue'
import { samples } from '@/gallery/samples'

export default samples(UniTimeline, {
  filled: {
    props: {
      class: 'card',
      timeline: [
        {
          id: 2,
          createTime: '2026-12-01 09:30',
          predictBuyCarName: '牵引车 6×4',
          buyNum: 3,
          predictBuyTime: '3个月内',
        },
        { id: 1, createTime: '2026-09-12 15:10', predictBuyCarName: '搅拌车 8×4', buyNum: 1 },
      ],
    },
  },
  empty: {},
})
