import type { Material } from '@/api/serviceStation/material'

// Each list of parts has its own names for the stock.
export const bookStock = (part: Material) =>
  part.supplierPaperInventory || part.storehouseInventory || part.borrowerHoldQuantity || 0
export const storeStock = (part: Material) =>
  part.supplierStorehouseInventory || part.availableQuantity || part.storehouseInventory || 0
