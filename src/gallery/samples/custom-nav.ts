import CustomNav from '@/spare/custom-nav.vue'
import { samples } from '@/gallery/samples'

const icon = (name: string) => ({ name, icon: '/icon.svg' })

export default samples(CustomNav, {
  title: { props: { title: '我的借件' } },
  icons: { props: { title: '借件单据', icons: [icon('scan'), icon('add')] } },
  'no way back': { props: { title: '借件单据', showBack: false } },
  coloured: { props: { title: '借件库存查询', bgColor: '#e9f0ff' }, slots: { tag: '12' } },
})
