import PavikNav from '@/kit/page/pavik-nav.vue'
import { samples } from '@/gallery/samples'
import IconMap from '~icons/lucide/map'

export default samples(PavikNav, {
  title: { props: { title: '客户' } },
  'right text': { props: { title: '新建客户', rightText: '保存' } },
  'right icon': { props: { title: '客户', rightIcon: IconMap } },
  search: { props: { title: '客户', search: true } },
  date: { props: { title: '考勤', showDate: true, date: '2026-12' } },
  'long title': { props: { title: '岚川市恒远物流有限公司澄湾港分公司的拜访详情', rightText: '保存' } },
  coloured: { props: { title: '报表', bgColor: 'var(--van-primary-color)', color: '#fff' } },
  'left text': { props: { title: '筛选', leftText: '取消', rightIcon: IconMap, rightLabel: '地图' } },
  'no way back': { props: { title: '工作台', showBack: false } },
  'see-through': { props: { title: '看车', opacity: 0.5 } },
})
