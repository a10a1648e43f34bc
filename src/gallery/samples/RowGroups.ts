import IconSettings from '~icons/lucide/settings'
import { samples } from '@/gallery/samples'
import RowGroups from '@/kit/page/RowGroups.vue'

const run = () => {}

export default samples(RowGroups, {
  groups: {
    props: {
      groups: [
        { rows: [{ text: '设置', icon: IconSettings, tone: 'blue', run }] },
        { title: '关于', rows: [{ text: '设备号', value: 'A1B2-C3D4', copies: true, run }] },
      ],
    },
  },
})
