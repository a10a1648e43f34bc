import CopyableText from '@/kit/display/CopyableText.vue'
import { samples } from '@/gallery/samples'

export default samples(CopyableText, {
  number: { props: { label: '借件单号：', text: 'JJ202503120007', inline: true } },
  missing: { props: { label: '车架号：' } },
  'own texts': { props: { label: '电话：', text: '13800138000', typeName: '电话', done: '电话已复制' } },
  'own empty text': { props: { label: '电话：', emptyText: '未填写' } },
  'without copying': { props: { label: '电话：', text: '13800138000', showCopy: false } },
})
