import MaterialAddPopup from '@/areas/serviceStation/components/MaterialAddPopup.vue'
import { samples } from '@/gallery/samples'

export default samples(MaterialAddPopup, {
  'borrow order': { call: ['openMaterialSelector'], props: { pageType: 'borrowOrder' } },
  'checked against the stock': {
    call: ['openMaterialSelector'],
    props: {
      pageType: 'terminalSales',
      checkInventory: true,
      showStorehouseInventory: true,
      maxQuantity: 10,
    },
  },
  'borrowed parts, one after another': {
    call: ['openMaterialSelector'],
    props: { pageType: 'intentOrder', borrowFlag: true, autoAdd: true },
  },
})
