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

export const readOnlyTip = '该选项暂不支持修改'
/** The same, from a picker. */
export const unchangeableTip = '该信息暂不能被修改'
/** The same, from the card of a visit's purpose. */
export const fixedTip = '此选项不支持修改'

/** Returns the template as properties of a `FormRow`. */
export const rowOf = (item: ItemTemplate) => ({
  label: item.name,
  placeholder: item.placeholder,
  required: item.required,
  arrow: item.showArrow,
  readOnlyTip: item.showTips ? readOnlyTip : '',
  class: { disabled: item.isDisabled },
})
