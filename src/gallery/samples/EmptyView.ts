import EmptyView from '@/kit/page/EmptyView.vue'
import { samples } from '@/gallery/samples'

export default samples(EmptyView, {
  'title only': { props: { title: '暂无数据' } },
  small: { props: { title: '暂无相关纪录', small: true } },
  search: { props: { title: '请输入客户名称进行搜索', picture: 'search' } },
  failed: { props: { title: '知识库尚未下载，请联网后重试', picture: 'failed' } },
})
