import ColorMaterialPopup from '@/areas/serviceStation/components/colorMaterialPopup.vue'
import { samples } from '@/gallery/samples'

export default samples(ColorMaterialPopup, {
  'with colours': {},
  'borrowed parts': { props: { borrowFlag: true } },
})
