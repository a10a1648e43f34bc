/** The rows, by what they ask for, that a form can't do without. */
export const isRequiredPlace = (infoType: string) =>
  ['province', 'departProvince', 'startProvince', 'endProvince'].includes(infoType)
