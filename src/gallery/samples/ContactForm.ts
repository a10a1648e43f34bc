import { samples } from '@/gallery/samples'
import ContactForm from './ContactForm.vue'

export default samples(ContactForm, {
  empty: { props: { contact: { canModify: true } } },
  filled: {
    props: {
      contact: {
        canModify: true,
        name: '陈立',
        phone: '13800138001',
        role: 2,
        planVisitTime: '2026-12-24 09:30:00',
        birthday: '1985-06-12',
        dayType: 1,
        buyWill: 1,
        fee: 12345.6,
        remark: '喜欢钓鱼，周末方便拜访',
      },
    },
  },
})
