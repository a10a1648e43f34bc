/** The choices of a yes-or-no field that holds a text. */
export const yesOrNo = [
  { label: '是', value: '1' },
  { label: '否', value: '0' },
]
