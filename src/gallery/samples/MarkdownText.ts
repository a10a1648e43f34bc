import MarkdownText from '@/kit/display/MarkdownText.vue'
import { samples } from '@/gallery/samples'

const text = `## 今日概况
拜访客户 **2** 家，见[行程](https://www.korvel.example)。

| 客户 | 意向 |
|---|---|
| 恒远物流 | 3 台 |

- 已报价
- 已试驾

> 三天内再次联系`

export default samples(MarkdownText, {
  filled: { props: { text } },
  'with tags': {
    props: { text: '报价 <b>低于</b> 3 万 <img src=x onerror=alert(1)> [点我](javascript:alert(1))' },
  },
  empty: {},
})
