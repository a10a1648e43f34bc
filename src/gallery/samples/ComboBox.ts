import ComboBox from '@/kit/form/ComboBox.vue'
import { samples } from '@/gallery/samples'

const options = ['恒远物流有限公司', '北岭砂石运输有限公司', '澄湾港务集团有限公司']
const box = { options, placeholder: '请输入公司名称' }

export default samples(ComboBox, {
  empty: { props: { ...box, arrow: true } },
  filled: { props: { ...box, modelValue: '恒远', clearable: true } },
  'listed ones only': { props: { ...box, listedOnly: true } },
  'read-only': { props: { ...box, modelValue: '恒远物流有限公司', readonly: true } },
  'looked up': {
    props: {
      placeholder: box.placeholder,
      lookUp: async (text: string) => options.filter(one => one.includes(text)).map(name => ({ name })),
      textOf: ({ name }: { name: string }) => name,
    },
  },
  'failed look-up': { props: { ...box, lookUp: () => Promise.reject({}), failed: '搜索失败' } },
})
