import ItemInfoGmap from '@/features/visits/item-info-gmap.vue'
import { samples } from '@/gallery/samples'

const still = { required: true }

export default samples(ItemInfoGmap, {
  'finds itself': { props: { address: {} } },
  empty: { props: { address: {}, valueItem: still } },
  filled: {
    props: {
      valueItem: still,
      address: {
        province: 'KAZ',
        provinceName: '哈萨克斯坦',
        city: 'ALM',
        cityName: '阿拉木图州',
        areaName: '塔尔加尔',
        address: '阿拜大街52号',
      },
    },
  },
  optional: { props: { address: {}, valueItem: {} } },
})
