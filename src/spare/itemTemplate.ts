import { readOnlyTip } from '@/features/visits/tips'

/** A form row in the lists of the visit pages. */
export interface ItemTemplate {
  name?: string
  placeholder?: string
  required?: boolean
  showArrow?: boolean
  /** The row can't be changed, and a tap tells so. */
  showTips?: boolean
  /** Greyed, though it takes taps. */
  isDisabled?: boolean
}

/** Returns the template as properties of a `FormRow`. */
export const rowOf = (item: ItemTemplate) => ({
  label: item.name,
  placeholder: item.placeholder,
  required: item.required,
  arrow: item.showArrow,
  readOnlyTip: item.showTips ? readOnlyTip : '',
  class: { disabled: item.isDisabled },
})
