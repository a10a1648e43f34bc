// Toasts for a tap on a row that can't be changed.

export const readOnlyTip = '该选项暂不支持修改'
/** Shown where a picker would open. */
export const unchangeableTip = '该信息暂不能被修改'
/** On the card "拜访内容". */
export const fixedTip = '此选项不支持修改'
