import ItemInfoNewmap from '@/features/visits/item-info-newmap.vue'
import { samples } from '@/gallery/samples'
import { getLocation } from '@/services/gcustomerLocation'

const props = { name: '出发地址', infoType: 'departProvince', isHint: true, isGetNowLocation: false }
const filled = {
  ...props,
  cityValueCode: ['32', '3201', '320106'],
  cityValueName: ['江苏省', '南京市', '鼓楼区'],
}

export default samples(ItemInfoNewmap, {
  'finds itself': { props: { ...props, isGetNowLocation: true } },
  empty: { props },
  filled: { props: filled },
  'anywhere in the world': { props: { ...props, isGetNowLocation: true, source: getLocation } },
  'at a check-in': { props: { ...filled, clearFirst: true } },
  'long text': {
    props: { ...props, cityValueName: ['新疆维吾尔自治区', '伊犁哈萨克自治州', '察布查尔锡伯自治县'] },
  },
})
