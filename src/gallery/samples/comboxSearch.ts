import ComboxSearch from '@/kit/presets/pickers/comboxSearch.vue'
import { samples } from '@/gallery/samples'

const company = {
  invoiceName: '恒远物流有限公司',
  taxNo: '91330100MA2K4100X0',
  eid: 'company-4100',
  regNo: '1',
}

export default samples(ComboxSearch, {
  empty: { props: { query: {}, placeholder: '请输入公司名称' } },
  chosen: { props: { query: company } },
  'chosen for good': { props: { query: company, disableEdit: true } },
  referral: { props: { query: { loginType: '-1' }, placeholder: '请输入公司名称' } },
})
