import FormInputNew from '@/features/customerBook/FormInputNew/FormInputNew.vue'
import { photos } from '@/gallery/photos'
import { samples } from '@/gallery/samples'

const care = { key: 'careRecord', name: '关怀记录', placeholder: '请输入关怀记录' }
const careRecord = JSON.stringify({ text: '春节上门拜访', imgList: photos(2) })
const depth = { key: 'singleDeepActivity', name: '深度活动', placeholder: '请选择与客户的关系程度' }
const visits = JSON.stringify([{ text: '家访', imgList: photos(1) }, { text: '钓鱼' }])

export default samples(FormInputNew, {
  empty: { props: { item: care, valueItem: { canModify: true } } },
  filled: { props: { item: care, valueItem: { canModify: true, careRecord } } },
  disabled: { props: { item: care, valueItem: { careRecord } } },
  chosen: {
    props: {
      item: depth,
      valueItem: { canModify: true },
      deepActivityDictList: [{ dicType: 'deepActivity', dicCode: '1', dicValue: '一起用餐' }],
    },
  },
  list: {
    props: {
      item: { key: 'deepActivity', name: '深度活动' },
      valueItem: { canModify: true, deepActivity: visits },
    },
  },
  'plain text': {
    props: { item: { key: 'contactHobby', name: '客户爱好/习惯' }, valueItem: { canModify: true } },
  },
})
