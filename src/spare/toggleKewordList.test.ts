import ToggleKeywordList from './toggleKewordList.vue'
import { samples } from '@/gallery/samples'
import { testSamples } from '@/gallery/testing'

const names = '价格 油耗 质保 服务网点 金融方案 二手置换 配置 交车周期 保养费用 载重 动力 舒适性 保险 上牌'
const keywordList = names.split(' ').map((name, id) => ({ id, name }))

const states = samples(ToggleKeywordList, {
  many: { props: { keywordList } },
  few: { props: { keywordList: keywordList.slice(0, 5) } },
})

testSamples(states)
