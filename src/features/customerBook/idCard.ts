import dayjs from 'dayjs'

/** What an identity number of 18 digits tells about its owner. No other does, such as a passport's. */
export function ownerOf(idCard = '') {
  if (!/^\d{17}[\dX]$/i.test(idCard)) return { gender: '', age: '' }
  const birthday = dayjs(`${idCard.slice(6, 10)}-${idCard.slice(10, 12)}-${idCard.slice(12, 14)}`)
  return { gender: Number(idCard[16]) % 2 ? '男' : '女', age: dayjs().diff(birthday, 'year') }
}
