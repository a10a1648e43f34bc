import FromTextarea from '@/spare/fromTextarea.vue'
import { samples } from '@/gallery/samples'
import IconPencil from '~icons/lucide/pencil'

export default samples(FromTextarea, {
  empty: { props: { icon: IconPencil, isRequired: true, placeholderText: '请输入活动内容' } },
  filled: { props: { icon: IconPencil, formInputValue: '客户试驾，现场讲解油耗', maxLength: '200' } },
})
