import Employee from '@/features/people/Employee.vue'
import { samples } from '@/gallery/samples'

const config = { title: '选择转办人', rightText: '完成' }

export default samples(Employee, {
  'one person': { props: { config } },
  'several people': { props: { config: { ...config, multiple: true } } },
})
