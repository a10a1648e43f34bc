import type { Material } from '@/api/serviceStation/material'

/** The lists call their stocks differently. */
export const bookStock = (part: Material) =>
  part.supplierPaperInventory || part.storehouseInventory || part.borrowerHoldQuantity || 0
export const storeStock = (part: Material) =>
  part.supplierStorehouseInventory || part.availableQuantity || part.storehouseInventory || 0
