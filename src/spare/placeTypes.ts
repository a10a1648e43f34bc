/** Whether a form requires the place that this row asks for. That of tomorrow's plan may stay empty. */
export const isRequiredPlace = (infoType: string) =>
  ['province', 'departProvince', 'startProvince', 'endProvince'].includes(infoType)
